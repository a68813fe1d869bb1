#pragma once

#include "physics/physics_body.h"
#include "physics/physics_world.h"

// Whoever walks: an upright capsule with its feet at the node's position. Parents that stand somewhere else are fine,
// turned ones aren't.
//
//     body.velocity = wish * speed;
//     body.velocity.y += is_on_floor() ? 0 : -GRAVITY * seconds;
//     body.move(seconds);
class CapsuleBody : public PhysicsBody {
public:
    CapsuleBody(std::string name, int layers, int mask);

    int mask; // what stops it
    float radius = 0.32f;
    float height = 1.8f;
    float snap = 0.1f; // keeps its feet on the ground when that falls away no deeper
    Vector3 velocity;

    // Slides along what is in the way, pushed out first of what moved into it; never through anything. Velocity keeps
    // what was not blocked.
    void move(double seconds);
    SweepHit test_move(Vector3 way) const; // how far it would get

    bool is_on_floor() const { return _is_on_floor; } // up to 45 degrees
    bool is_on_wall() const { return _is_on_wall; }
    struct Contact {
        PhysicsBody* body;
        Vector3 point, normal;
    };
    const std::vector<Contact>& contacts() const { return _contacts; } // of the last move, in order

    Capsule capsule() const { return {world_position(), radius, height}; }

private:
    class Move;
    std::vector<Contact> _contacts;
    Vector3 _floor_normal = UP;
    bool _is_on_floor = false, _is_on_wall = false;
};
