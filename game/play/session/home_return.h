#pragma once

#include "scene/node.h"

struct Caller;
class RemoteCalls;

// Who comes back to the home map from another one stands before the figure that sends people there.
class HomeReturn : public Node {
public:
    HomeReturn();
    void server_arrived(int peer);

private:
    void ready() override;
    void step(double seconds) override;
    void request_zorize_return(Caller caller);

    struct Arrival {
        int peer;
        double time;
    };
    std::vector<Arrival> _arrivals; // each allows one request
    static const RemoteCalls CALLS;
};
