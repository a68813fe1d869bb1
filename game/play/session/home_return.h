#pragma once

#include "scene/node.h"

#include <map>
#include <string>
#include <vector>

struct Caller;
class RemoteCalls;

// Who comes back to the home map from another one stands before the figure that sends people there.
class HomeReturn : public Node {
public:
    HomeReturn();
    void server_arrived(int peer);
    void server_left(int peer);

private:
    void ready() override;
    void step(double seconds) override;
    void request_zorize_return(Caller caller);

    struct Arrival {
        int peer;
        double time;
    };
    std::vector<Arrival> _arrivals; // each allows one request
    std::map<std::string, double> _left; // when, by character
    static const RemoteCalls CALLS;
};
