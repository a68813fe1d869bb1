/*
 * Fills a new world with its parts from one table. add_world_parts() goes through PARTS from top
 * to bottom and calls the function of each row that fits the map and the machine. Most rows use
 * part<T>, which just adds the type; the chat, the day and the weather have functions of their own
 * because they depend on the display or on the map. A row's place decides when its part is added
 * and when it is called, so moving one can change how parts work together.
 */
#include "game/app/frontend/resolution_governor.h"
#include "game/core/assembly.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/looks/effects/lying_bbs.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/maps/seasonal/firework_manager.h"
#include "game/maps/seasonal/light_chains.h"
#include "game/maps/seasonal/silvester.h"
#include "game/maps/seasonal/sleigh.h"
#include "game/maps/town/grass_streamer.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/map_override.h"
#include "game/maps/town/vegetation_streamer.h"
#include "game/people/ai/companions.h"
#include "game/people/ai/path_queue.h"
#include "game/people/ai/snow_walkers.h"
#include "game/people/ai/street_cats.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/npc/glitter_fields.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/beam_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/combat/shock_server.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/sling_server.h"
#include "game/play/combat/team_match.h"
#include "game/play/combat/team_rounds.h"
#include "game/play/combat/world_effects.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/home_return.h"
#include "game/play/session/play_time.h"
#include "game/play/session/realm_join.h"
#include "game/play/session/server_connection.h"
#include "game/play/session/server_hooks.h"
#include "game/screen/sight/hidden_marks.h"
#include "game/screen/sight/sight_gear.h"
#include "game/screen/sight/team_sight.h"
#include "game/screen/sound/ambient_zones.h"
#include "game/screen/sound/game_music.h"
#include "game/screen/sound/heartbeat.h"
#include "game/screen/windows/chat_box.h"

namespace {

// The first asks about the map, the second about the machine. Rows with WITH_DISPLAY belong at the
// end of the table, for the reason given there.
enum Where { EVERYWHERE, AT_HOME };
enum Who { ALL, WITH_DISPLAY };

// The defaults keep rows short: one that names only its function is added everywhere and for all,
// and {part<Sleigh>, AT_HOME} still means all machines.
struct WorldPart {
    void (*add)(GameWorld&);
    Where where = EVERYWHERE;
    Who who = ALL;
};

// Turns a type into a plain function, whose address a constexpr table can hold. T needs a
// constructor without arguments.
template<class T>
void part(GameWorld& world)
{
    world.add<T>();
}

void chat(GameWorld& world)
{
    ChatManager& chat = world.add<ChatManager>();
    // The box hangs below the manager and not below the world, so the world's own list stays the
    // same with and without a display.
    if (world.has_display())
        chat.add<ChatBox>(chat);
}

void day_cycle(GameWorld& world)
{
    // Set up before adopt(), so that the world gets it with the comet and the test times already
    // in place.
    Owned<DayCycle> day = make<DayCycle>();
    if (map_profile(world).is_zeitreise()) {
        day->comet_enabled = true;
        day->test_modes = {"Serverzeit", "8 Uhr", "12 Uhr", "16 Uhr", "24 Uhr"};
        // Goes with test_modes entry by entry: "16 Uhr" stands for 16 * 3600 = 57600 seconds. The
        // server's time has -1, which is no time of day, and 24 o'clock is the 0 at which a day
        // begins.
        day->test_seconds = {-1, 8 * 3600, 12 * 3600, 16 * 3600, 0};
    }
    world.adopt(std::move(day));
}

void weather(GameWorld& world)
{
    // As with the day, the setting is made before the world takes it over; under the ground the
    // weather stands still from the start.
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
    {part<PlayTime>},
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
    {chat},
    {part<PickupSupply>},
    {part<QuestManager>},
    {part<MapOverride>},
    {part<CtfManager>},
    {part<WorldEffects>},
    {part<FireworkManager>},
    {part<PathQueue>},
    {part<GhostManager>},
    {part<Sleigh>, AT_HOME},
    {part<StreetCats>},
    {part<AmbientZones>, EVERYWHERE, WITH_DISPLAY},
    {part<LightChains>, AT_HOME, WITH_DISPLAY},
    {part<Silvester>, AT_HOME, WITH_DISPLAY},
    {part<TeamSight>, EVERYWHERE, WITH_DISPLAY},
    {part<Heartbeat>, EVERYWHERE, WITH_DISPLAY},
    {part<GameMusic>, EVERYWHERE, WITH_DISPLAY}, // listens to the heart
    {part<LyingBBs>, EVERYWHERE, WITH_DISPLAY},
    {part<SnowTracks>, EVERYWHERE, WITH_DISPLAY},
    {part<SnowWalkers>, EVERYWHERE, WITH_DISPLAY},
    {part<SightGear>, EVERYWHERE, WITH_DISPLAY},
    {part<GlitterFields>, EVERYWHERE, WITH_DISPLAY},
    {part<HiddenMarks>, EVERYWHERE, WITH_DISPLAY},
    {part<GrassStreamer>, AT_HOME, WITH_DISPLAY},
    {part<LeafFall>, EVERYWHERE, WITH_DISPLAY},
    {part<ResolutionGovernor>, EVERYWHERE, WITH_DISPLAY},
};

} // namespace

void add_world_parts(GameWorld& world)
{
    // A world without a map doesn't count as the town, whatever its profile says. The answer holds
    // for all rows, so it is asked once.
    const bool has_town = world.has_map() && map_profile(world).is_home();
    // Both conditions have to fit: LightChains needs the home map and a display, Sleigh only the
    // home map, and Heartbeat only a display.
    for (const WorldPart& row : PARTS)
        if ((row.where == EVERYWHERE || has_town) && (row.who == ALL || world.has_display()))
            row.add(world);
}
