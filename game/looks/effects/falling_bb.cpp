#include "game/looks/effects/falling_bb.h"

#include "game/core/layers.h"
#include "physics/physics_world.h"

constexpr float BOUNCE_RESTITUTION = 0.5f, BOUNCE_FRICTION = 0.75f, SLOWEST = 0.6f, GAP = 0.02f;
constexpr int BOUNCE_MAX = 5;

void FallingBb::step(PhysicsWorld& world, double seconds)
{
    if (rests || seconds <= 0)
        return;
    velocity.y -= static_cast<float>(9.81 * seconds);
    const Vector3 next = place + velocity * static_cast<float>(seconds);
    const RayHit hit = world.ray(place, next, WORLD);
    if (!hit) {
        place = next;
        return;
    }
    place = hit.point + hit.normal * GAP;
    const Vector3 across = hit.normal * dot(velocity, hit.normal);
    velocity = (velocity - across) * BOUNCE_FRICTION - across * BOUNCE_RESTITUTION;
    rests = ++contacts >= BOUNCE_MAX || velocity.length() < SLOWEST;
}
