#include "game/looks/effects/carried_light.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "math/scalar.h"
#include "render/light.h"

constexpr double SHARE_BY_DAY = 0.3;

void shine_softly(PointLight& light, double energy, double strength, double most)
{
    const DayCycle* day = world_of(light).part<DayCycle>();
    const double share = mix(SHARE_BY_DAY, 1.0, day ? day->darkness_now() : 1);
    light.energy = float(most * share * strength);
    light.steepness = float(most / energy);
}
