#pragma once

#include "physics/thrown_ball.h"

// A canister that rolls out and goes off by itself: a second after its first contact, or in the air if it meets
// nothing.
struct FusedBall {
    ThrownBall ball;
    double left = 6; // seconds
    bool is_lit = false;

    bool fly(PhysicsWorld& world, double seconds); // true in the one step in which it goes off
};
