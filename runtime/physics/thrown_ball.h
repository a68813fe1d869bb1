#pragma once

#include "physics/physics_world.h"

// Something small that was thrown: it flies, bounces and rolls out, and never goes through anything.
struct ThrownBall {
    Vector3 position, velocity;
    float radius = 0.06f;
    float bounce = 0.3f; // share of the speed that comes back from a wall
    float grip = 0.25f;  // share of the speed along the wall that is lost at each bounce
    float damping = 0;   // share of the speed lost in a second
    float gravity = GRAVITY;
    int mask = 1;
    PhysicsWorld::Ignored ignored;

    PhysicsBody* step(PhysicsWorld& world, double seconds); // what it touched first in this step, if anything
};
