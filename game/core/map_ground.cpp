#include "game/core/map_ground.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "physics/physics_world.h"

#include <algorithm>

float MapGround::height_at(float x, float z) const { return hill_height ? std::max(hill_height(x, z), 0.0f) : 0; }

std::optional<Vector3> ground_at(const GameWorld& world, Vector3 point, float search_height)
{
    if (world.ground.find_floor)
        return world.ground.find_floor(point);
    float base = world.ground.height_at(point.x, point.z);
    Vector3 from = {point.x, point.y + search_height + base, point.z}, to = {point.x, point.y - 200, point.z};
    RayHit hit = physics(world).ray(from, to, WORLD);
    // The old town's ground lies below roofs and canopies.
    for (int i = 0; i < 6 && hit && map_profile(world).is_zeitreise() && hit.point.y > base + 1.5f; ++i)
        hit = physics(world).ray(hit.point - Vector3{0, 0.02f, 0}, to, WORLD);
    if (!hit)
        return {};
    return hit.point + Vector3{0, GROUND_LIFT, 0};
}

Vector3 floor_at(const GameWorld& world, Vector3 point, float floor_height)
{
    Vector3 from = {point.x, floor_height + 1.2f, point.z}, to = {point.x, floor_height - 1.5f, point.z};
    RayHit hit = physics(world).ray(from, to, WORLD);
    return Vector3{point.x, hit ? hit.point.y : floor_height, point.z} + Vector3{0, GROUND_LIFT, 0};
}
