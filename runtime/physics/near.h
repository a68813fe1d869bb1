#pragma once

#include "math/vector3.h"

// Inside of the physics: how near an upright capsule comes to things.

struct Triangle {
    Vector3 a, b, c;
};

Vector3 nearest_on(const Triangle& triangle, Vector3 point);

struct Nearest {
    float distance; // below zero: that deep inside
    Vector3 normal; // from the thing towards the capsule
    Vector3 point;  // on the thing
};

class PhysicsBody;

// One thing close to a capsule that moves. All places are told from where the move began, so that floats stay exact
// kilometres away from the world's middle.
struct Obstacle {
    static Obstacle face(const Triangle& triangle, PhysicsBody* body);
    static Obstacle capsule(Vector3 low_end, Vector3 high_end, float radius, PhysicsBody* body);

    Nearest nearest(Vector3 low_end, Vector3 high_end) const; // to the axis of the mover
    // A quick test for most things: on the way the axis can't come nearer than `distance`.
    bool stays_beyond(float distance, Vector3 low_end, Vector3 high_end, Vector3 way) const;

    Triangle triangle; // a capsule's axis runs from a to b
    Vector3 normal;    // of the triangle's plane
    float plane = 0;   // distance of that plane
    float radius = 0;  // above zero: a capsule
    PhysicsBody* body = nullptr;
};
