#pragma once

#include "math/vector3.h"

struct GhostSelf;

// Small things that bots do with their bodies.

// Left, right, or nothing, to be hit less easily.
class Sidestep {
public:
    static constexpr double SPEED = 2;
    Vector3 next(GhostSelf& self, double seconds); // a direction, or nowhere

private:
    int _way = 0;
    double _left = 0;
};

// Runs a while now and then, on any way.
class Spurts {
public:
    double pace(GhostSelf& self, double speed, double seconds); // at least that speed

private:
    double _left = 0, _wait = 0;
};

// Turns this way and that.
class Glances {
public:
    void turn(GhostSelf& self, double seconds);

private:
    double _left = 0, _yaw = 0;
};
