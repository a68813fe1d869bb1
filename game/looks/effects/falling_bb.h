#pragma once

#include "math/vector3.h"

class PhysicsWorld;

// A pellet that has hit something and bounces about until it rests.
struct FallingBb {
    Vector3 place, velocity;
    int contacts = 0;
    bool rests = false;

    void step(PhysicsWorld& world, double seconds);
};
