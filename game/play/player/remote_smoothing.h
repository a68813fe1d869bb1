#pragma once

#include "math/vector3.h"

#include <vector>

class Tree;

// Others' places arrive in bursts, with gaps, some never. Each says at which step of its owner's clock it held,
// so they are shown just as evenly as they were walked, a little later: as late as the line has been lately.
class RemoteSmoothing {
public:
    struct Switch { // kept by the tree: test drivers compare with and without
        bool is_on = true;
    };
    struct View {
        Vector3 position;
        float yaw = 0;
    };
    static constexpr int MOMENTS = 256; // the owner's steps, counted round
    static int moment(const Tree& owner);

    void add(double now, int moment, const View& arrived);
    View at(double now); // only after the first arrival
    bool is_empty() const { return _snapshots.empty(); }

    double far_delay = 0; // always that late where only places are told, whatever got lost; 0: as late as the line

private:
    struct Snapshot {
        double time; // by the owner's clock
        View view;
    };
    double _time_of(double now, int moment) const;

    std::vector<Snapshot> _snapshots; // the oldest first
    int _moment = -1;
    double _arrived = 0;         // when the newest one came
    double _interval = 1.0 / 30; // between two arrivals; far away they are rare
    bool _was_gap_long = false;
    double _delay = 0.066; // from the owner's clock to what is shown; with the time on the way
    double _shown = 0;     // by the owner's clock
    double _asked = 0;     // when that was
};
