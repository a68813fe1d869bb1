#pragma once

#include "physics/shape.h"
#include "scene/node.h"

#include <cstdint>

inline constexpr float GRAVITY = 9.8f; // for everything that falls

class CapsuleBody;
class PhysicsBody;
struct Obstacle;

// An upright capsule; with a height of twice its radius it is a ball.
struct Capsule {
    Vector3 feet; // its lowest point
    float radius = 0.32f;
    float height = 1.8f;

    Vector3 low_end() const { return {feet.x, feet.y + radius, feet.z}; }
    Vector3 high_end() const { return {feet.x, feet.y + (height > 2 * radius ? height - radius : radius), feet.z}; }
};

struct RayHit {
    PhysicsBody* body = nullptr;
    Vector3 point;
    Vector3 normal;  // towards where the ray came from
    float share = 1; // of the way
    explicit operator bool() const { return body; }
};

struct SweepHit {
    PhysicsBody* body = nullptr;
    Vector3 point;
    Vector3 normal;
    float share = 1;
    bool is_on_edge = false; // touched an edge or a corner, not the middle of a face
    explicit operator bool() const { return body; }
};

// All bodies of a program, and the questions about them:
//
//     RayHit hit = physics(*this).ray(eye, eye + view * 90, WORLD | PLAYERS, {this});
//
// Distances in metres. Rays without length and with numbers that aren't finite find nothing.
class PhysicsWorld {
public:
    using Ignored = std::vector<const PhysicsBody*>;

    PhysicsWorld();
    ~PhysicsWorld();

    RayHit ray(Vector3 from, Vector3 to, int mask, const Ignored& ignored = {});
    // How far a capsule gets. It moves nothing, and what it touches already doesn't count unless it goes deeper.
    SweepHit sweep(const Capsule& capsule, Vector3 way, int mask, const Ignored& ignored = {});
    bool touches(const Capsule& capsule, int mask, const Ignored& ignored = {});
    // For wide places such as "nothing within 5 m": an upright cylinder.
    bool touches_cylinder(Vector3 foot, float radius, float height, int mask, const Ignored& ignored = {});
    // Players, enemies and others that walk and touch the shape, which stands at `place`.
    std::vector<CapsuleBody*> capsules_in(const Shape& shape, const Transform& place, int mask);

    // After this, and until a body is added or placed, questions may come from several threads.
    void settle();

    // All that touches the box, told from `origin`, for those who move things on their own.
    void collect(const Box3& box, Vector3 origin, int mask, const Ignored& ignored, std::vector<Obstacle>& found);

private:
    friend PhysicsBody;
    friend PhysicsWorld& physics(const Node& node);

    struct Place;
    struct Bodies;
    void _add(PhysicsBody& body);
    void _drop(PhysicsBody& body);
    void _place(PhysicsBody& body);
    void _follow_capsules(std::int64_t step);
    void _forget(const PhysicsBody& body); // nobody ignores it any more
    template<class Ask, class Each>
    void _ask(Ask ask, Each each);
    template<class Each>
    void _near(const Box3& box, int mask, const Ignored& ignored, Each each);
    bool _is_inside_closed(Vector3 point, int mask, const Ignored& ignored);

    std::vector<Place> _places; // by a body's slot
    std::vector<int> _free;
    Owned<Bodies> _still, _moving;
    std::int64_t _step = -1;
};

PhysicsWorld& physics(const Node& node);

// Inside of the physics: the same among obstacles that were collected before, told from their origin.
SweepHit sweep(const std::vector<Obstacle>& obstacles, const Capsule& capsule, Vector3 way);
