#include "game/core/open_ground.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "physics/physics_world.h"

bool is_enclosed_area(GameWorld& world, Vector3 point, double margin)
{
    for (const auto& holds : world.open_ground.enclosed)
        if (holds(point, margin))
            return true;
    return false;
}

std::optional<Vector3> open_place(GameWorld& world, Vector3 point)
{
    constexpr float HIGHEST = 0.5f; // else it is a roof
    const RayHit hit = physics(world).ray({point.x, 300, point.z}, {point.x, -50, point.z}, WORLD);
    if (!hit || hit.point.y > HIGHEST || is_enclosed_area(world, hit.point))
        return {};
    return hit.point + UP * 0.05f;
}

bool is_clear_of_buildings(GameWorld& world, Vector3 point, double radius)
{
    if (is_enclosed_area(world, point, radius))
        return false;
    Vector3 foot = point + UP * (0.5f + world.ground.height_at(point.x, point.z));
    // Who stands in the middle of a large room touches no wall.
    if (physics(world).ray(foot + UP * 60, foot + UP * 2, WORLD, world.open_ground.passing))
        return false;
    return !physics(world).touches_cylinder(foot, float(radius), 2, WORLD | WALK_ONLY, world.open_ground.passing);
}
