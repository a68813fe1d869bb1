#pragma once

#include "math/vector3.h"

#include <vector>

// Other players' places arrive in bursts and with gaps. They are shown a little later than they came, evenly.
class RemoteSmoothing {
public:
    struct View {
        Vector3 position;
        float yaw = 0;
    };
    void add(double now, const View& arrived);
    View at(double now); // only after the first arrival
    bool is_empty() const { return _snapshots.empty(); }
    double delay() const;

private:
    struct Snapshot {
        double time;
        View view;
    };
    std::vector<Snapshot> _snapshots; // the oldest first
    double _interval = 1.0 / 30;      // between two arrivals
};
