#include "game/looks/effects/carried_light.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "math/scalar.h"
#include "render/light.h"

#include <algorithm>

constexpr double SHARE_BY_DAY = 0.3;

double darkness_around(const Node& node)
{
    if (map_profile(node).is_underground())
        return 1;
    const auto* world = node.above<GameWorld>();
    const auto* day = world ? world->part<DayCycle>() : nullptr;
    return day ? day->darkness_now() : 1;
}

void shine_softly(PointLight& light, double energy, double strength, double most)
{
    const double near = std::min(most, energy);
    light.energy = float(near * strength * mix(SHARE_BY_DAY, 1.0, darkness_around(light)));
    light.steepness = float(near / energy);
}
