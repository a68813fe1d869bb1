#include "game/core/world_parts.h"

#include "game/ai/companions.h"
#include "game/ai/enemy_waves.h"
#include "game/ai/ghost_host.h"
#include "game/ai/ghost_manager.h"
#include "game/ai/path_queue.h"
#include "game/ai/street_cats.h"
#include "game/audio_fx/ambient_zones.h"
#include "game/audio_fx/game_music.h"
#include "game/audio_fx/heartbeat.h"
#include "game/combat/beam_server.h"
#include "game/combat/ctf_manager.h"
#include "game/combat/shock_server.h"
#include "game/combat/shot_server.h"
#include "game/combat/sling_server.h"
#include "game/combat/team_match.h"
#include "game/combat/team_rounds.h"
#include "game/combat/team_sight.h"
#include "game/combat/world_effects.h"
#include "game/core/admission.h"
#include "game/core/encounter.h"
#include "game/core/game_world.h"
#include "game/core/home_return.h"
#include "game/core/map_profile.h"
#include "game/core/realm_join.h"
#include "game/core/server_connection.h"
#include "game/core/server_hooks.h"
#include "game/effects/glitter_fields.h"
#include "game/effects/lying_bbs.h"
#include "game/environment/day_cycle.h"
#include "game/environment/weather.h"
#include "game/items/pickup_supply.h"
#include "game/map/grass_streamer.h"
#include "game/map/hidden_marks.h"
#include "game/map/map_override.h"
#include "game/map/vegetation_streamer.h"
#include "game/npc/quest_manager.h"
#include "game/realm/realm_session.h"
#include "game/seasonal/firework_manager.h"
#include "game/seasonal/light_chains.h"
#include "game/seasonal/silvester.h"
#include "game/seasonal/sleigh.h"
#include "game/ui/chat_manager.h"
#include "game/weapons/sight_gear.h"

namespace {

enum Where { EVERYWHERE, AT_HOME };
enum Who { ALL, WITH_DISPLAY };

struct WorldPart {
    void (*add)(GameWorld&);
    Where where = EVERYWHERE;
    Who who = ALL;
};

template<class T>
void part(GameWorld& world)
{
    world.add<T>();
}

void day_cycle(GameWorld& world)
{
    Owned<DayCycle> day = make<DayCycle>();
    if (map_profile(world).is_zeitreise()) {
        day->comet_enabled = true;
        day->test_modes = {"Serverzeit", "8 Uhr", "12 Uhr", "16 Uhr", "24 Uhr"};
        day->test_seconds = {-1, 8 * 3600, 12 * 3600, 16 * 3600, 0};
    }
    world.adopt(std::move(day));
}

void weather(GameWorld& world)
{
    Owned<Weather> weather = make<Weather>();
    if (map_profile(world).is_underground())
        weather->stand_still();
    world.adopt(std::move(weather));
}

// They are called in this order too, after the spawned players and enemies. Those that only some machines have stand
// behind those that all have: equal names would count differently.
constexpr WorldPart PARTS[] = {
    {part<Admission>},
    {part<ServerConnection>},
    {part<Encounter>},
    {part<EnemyWaves>},
    {part<HomeReturn>},
    {part<Companions>}, // hears of leaving people while the realm still knows them
    {part<RealmSession>},
    {part<RealmJoin>},
    {part<ServerHooks>},
    {part<VegetationStreamer>, AT_HOME},
    {day_cycle},
    {weather},
    {part<ShotServer>},
    {part<SlingServer>},
    {part<ShockServer>},
    {part<BeamServer>},
    {part<TeamMatch>},
    {part<TeamRounds>},
    {part<ChatManager>},
    {part<PickupSupply>},
    {part<QuestManager>},
    {part<MapOverride>},
    {part<CtfManager>},
    {part<WorldEffects>},
    {part<FireworkManager>},
    {part<PathQueue>},
    {part<GhostManager>},
    {part<GhostHost>},
    {part<Sleigh>, AT_HOME},
    {part<StreetCats>, AT_HOME},
    {part<AmbientZones>, EVERYWHERE, WITH_DISPLAY},
    {part<LightChains>, AT_HOME, WITH_DISPLAY},
    {part<Silvester>, AT_HOME, WITH_DISPLAY},
    {part<TeamSight>, EVERYWHERE, WITH_DISPLAY},
    {part<Heartbeat>, EVERYWHERE, WITH_DISPLAY},
    {part<GameMusic>, EVERYWHERE, WITH_DISPLAY}, // listens to the heart
    {part<LyingBBs>, EVERYWHERE, WITH_DISPLAY},
    {part<SightGear>, EVERYWHERE, WITH_DISPLAY},
    {part<GlitterFields>, EVERYWHERE, WITH_DISPLAY},
    {part<HiddenMarks>, EVERYWHERE, WITH_DISPLAY},
    {part<GrassStreamer>, AT_HOME, WITH_DISPLAY},
};

} // namespace

void add_world_parts(GameWorld& world)
{
    const bool has_town = world.has_map() && map_profile(world).is_home();
    for (const WorldPart& row : PARTS)
        if ((row.where == EVERYWHERE || has_town) && (row.who == ALL || world.has_display()))
            row.add(world);
}
