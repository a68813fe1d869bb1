#include "game/core/assembly.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/maps/bunker/bunker_world.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/maps/town/home_town.h"
#include "game/maps/village/village_world.h"
#include "game/maps/zedivavezid/zedivavezid_world.h"
#include "game/play/chat/map_marks.h"
#include "game/play/realm/gm_commands.h"
#include "scene/tree.h"

namespace {

struct Map {
    const char* name;
    bool (*build)(GameWorld&);
};

constexpr Map MAPS[] = {
    {MapProfile::HOME, build_home_town},
    {MapProfile::BUNKER, BunkerWorld::build},
    {MapProfile::DUNGEON, DungeonWorld::build},
    {MapProfile::ZEITREISE, VillageWorld::build},
    {MapProfile::ZEDIVAVEZID, ZedivavezidWorld::build},
};

} // namespace

bool build_map(GameWorld& world)
{
    world.tree().keep<MapPicture>() = {}; // of the map before
    world.tree().keep<GmPortalSwitch>() = {};
    for (const Map& map : MAPS)
        if (map_profile(world).current == map.name)
            return map.build(world);
    return MAPS[0].build(world);
}
