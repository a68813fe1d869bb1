#include "physics/thrown_ball.h"

#include <algorithm>

PhysicsBody* ThrownBall::step(PhysicsWorld& world, double seconds)
{
    constexpr float GAP = 0.002f;     // to what it touches
    constexpr float REST = 0.6f;      // slower than this it doesn't bounce any more, but rolls
    constexpr float ROLLING_LOSS = 4; // metres a second, each second
    const float delta = static_cast<float>(seconds);
    PhysicsBody* first = nullptr;
    velocity.y -= gravity * delta;
    velocity *= std::max(0.f, 1 - damping * delta);
    float left = delta;
    for (int bounces = 0; bounces < 4 && left > 1e-5f; ++bounces) {
        const Vector3 way = velocity * left;
        const float length = way.length();
        if (length < 1e-6f)
            break;
        const SweepHit hit = world.sweep({position - UP * radius, radius, 2 * radius}, way, mask, ignored);
        if (!hit) {
            position += way;
            break;
        }
        if (!first)
            first = hit.body;
        const float flown = std::max(0.f, hit.share * length - GAP / std::max(-dot(way, hit.normal) / length, 0.1f));
        position += way * (flown / length);
        left *= 1 - flown / length;
        const float against = dot(velocity, hit.normal);
        const Vector3 along = velocity - hit.normal * against;
        const bool rolls = -against < REST;
        const float loss = rolls ? std::min(1.f, ROLLING_LOSS * delta / std::max(along.length(), 1e-3f)) : grip;
        velocity = along * (1 - loss) - hit.normal * (rolls ? 0 : against * bounce);
    }
    return first;
}
