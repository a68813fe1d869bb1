#pragma once

#include "math/vector3.h"

#include <optional>

class GhostSight;
struct GhostSelf;

// The drone that one bot of each faction flies high above the town. What it sees, its mates know.
class GhostScout {
public:
    GhostScout(GhostSelf& self, const GhostSight& sight);

    bool is_on = false; // the manager chooses one in each faction

    void update(double seconds);

private:
    void _launch();
    void _fly(double seconds);
    void _fly_home(double seconds);
    void _go(Vector3 way, double speed, double climb);
    Vector3 _next_place();
    void _look();

    GhostSelf& _self;
    const GhostSight& _sight;
    double _wait;
    bool _circles = false; // round its owner; else it goes from place to place
    double _angle = 0;
    std::optional<Vector3> _goal;
    double _look_left = 0;
};
