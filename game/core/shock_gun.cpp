#include "game/core/shock_gun.h"

#include "game/core/map_profile.h"
#include "game/core/session.h"

bool ShockGun::allowed_here(const Node& node)
{
    const MapProfile& map = map_profile(node);
    return (map.is_home() || map.is_dungeon()) && !session(node).battleground;
}
