#include "game/app/previews/dungeon_preview.h"

#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/looks/effects/slower_beam.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/combat/damage_numbers.h"
#include "game/play/weapons/heal_circle.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/light.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr int ROOMS = int(std::size(DUNGEON_PAIRS)), DOORS = DungeonRooms::DOORS;
constexpr double COVER_ARC = 296, GALLERY_ARC = 565; // corridor with something to see
constexpr Vector3 UNDERPASS{15, -24, -103.5f}, SPIRAL{-24, -29.5f, -225.6f};
constexpr float FROM_DOOR = 11, NEAR_DOOR = 60; // metres

} // namespace

DungeonPreview::DungeonPreview()
    : MapWalk(MapProfile::DUNGEON, {.flying_speed = 28, .farthest = 600, .rounds_before_shot = 40})
{
}

void DungeonPreview::begin()
{
    _dungeon = part<DungeonWorld>();
    walker().title = "Dungeon (Vorschau, ohne Server)";
    walker().help = "WASD gehen  Shift rennen  Leertaste springen  G fliegen (Q/E)  0-4 Start/Spawns  "
                    "5 Unterfuehrung  6 Spirale  7 Endraum  8 Deckung  9 Galerie  "
                    "P Portal (Bogentuer + Strom)  B Boss-Tor  L Lampe  T Schutztuer auf/zu  Y alle  R Raum  X Tor  "
                    "H Heilkreis (Ansicht)  Esc Maus frei";
    walker().put(team_spawn(*this, Teams::RED), 0);
    _add_keys();
    _read_switches();
}

void DungeonPreview::_add_keys()
{
    const auto place
        = [this](int key, Vector3 point) { walker().on_key(key, [=, this] { walker().teleport(point); }); };
    place(Keys::DIGIT_0, team_spawn(*this, Teams::RED));
    add_spawn_keys(Keys::DIGIT_1);
    place(Keys::DIGIT_5, UNDERPASS + UP);
    place(Keys::DIGIT_6, SPIRAL + UP);
    place(Keys::DIGIT_7, _dungeon->boss_center + Vector3{0, 0.2f, 18});
    place(Keys::DIGIT_8, _dungeon->path.arc_point(COVER_ARC) + UP);
    place(Keys::DIGIT_9, _dungeon->path.arc_point(GALLERY_ARC) + UP);

    DungeonRun::State& state = _dungeon->run->state; // the dungeon follows it
    walker().on_key(Keys::P, [&state] { state.is_portal_open = !state.is_portal_open; });
    walker().on_key(Keys::B, [&state] { state.is_boss_gate_open = !state.is_boss_gate_open; });
    walker().on_key(Keys::Y, [&state] { state.open = state.open ? 0 : (1 << DOORS) - 1; });
    walker().on_key(Keys::T, [this, &state] {
        int nearest = -1;
        float distance = NEAR_DOOR;
        for (int i = 0; i < DOORS; ++i)
            if (const float way = _dungeon->rooms->door(i).position.distance(walker().position); way < distance) {
                distance = way;
                nearest = i;
            }
        if (nearest >= 0)
            state.open ^= 1 << nearest;
    });
    walker().on_key(Keys::R, [this] { _look_into_room((_room + 1) % ROOMS); });
    walker().on_key(Keys::X, [this] { _look_at_door((_door + 1) % DOORS); });
    walker().on_key(Keys::H, [this] { _add_heal_circle(); });
}

void DungeonPreview::_read_switches()
{
    const CommandLine& line = tree().keep<CommandLine>();
    DungeonRun::State& state = _dungeon->run->state;
    if (line.has("seed"))
        _dungeon->rebuild_obstacles(state.layout_seed = line.whole("seed"));
    if (line.has("portal"))
        state.is_portal_open = true;
    if (line.has("portal-aktiv")) {
        state.is_portal_open = true;
        _dungeon->set_portal_open(true, true);
    }
    if (line.has("boss-tor-offen")) {
        state.is_boss_gate_open = true;
        _dungeon->arena->set_boss_gate(true, true);
    }
    if (line.has("tore-offen"))
        for (int i = 0; i < DOORS; ++i) {
            state.open |= 1 << i;
            _dungeon->rooms->door(i).put(true);
        }
    const bool flashes = line.has("tor-blitz"), opens = !flashes || line.text("tor-blitz") == "auf";
    if (flashes || line.has("tor-halb")) {
        state.open = opens ? state.open | 4 : state.open & ~4;
        _dungeon->rooms->door(2).stop_at(flashes ? 0.4 : 0.5, opens, flashes);
    }

    for (const std::string& word : line.game) // the last place counts
        if (word.starts_with("--raum="))
            _look_into_room(line.whole("raum") - 1);
        else if (word.starts_with("--tor="))
            _look_at_door(line.whole("tor") - 1);
        else if (word.starts_with("--bogen=")) {
            float arc = 0, height = 1.7f, pitch = 0;
            std::sscanf(line.text("bogen").c_str(), "%f,%f,%f", &arc, &height, &pitch);
            _stand_in_corridor(arc, height, pitch);
        } else if (word == "--tor-test" && line.has("tor-test"))
            _test_door();
        else if (word.starts_with("--cam="))
            walker().read_switches();

    for (const std::string& numbers : line.texts("licht"))
        _add_light(numbers);
    line.has("dekor"); // old notes still write it; the decoration is always there
    if (line.has("heilkreis"))
        _add_heal_circle();
    if (line.has("zahlen"))
        _rain_numbers();
    if (line.has("slowerstrahl") || line.has("pusherstrahl"))
        _beam = &add<SlowerBeam>(line.has("pusherstrahl"));
}

// Places

void DungeonPreview::_look_into_room(int room)
{
    _room = clamp(room, 0, ROOMS - 1);
    const Vector3 door = _dungeon->rooms->entrance_position(_room);
    const Vector3 inwards = normalized(_dungeon->rooms->questgiver_position(_room) - door);
    walker().put(door + inwards * 2.5f + UP * 0.3f);
    walker().face(inwards, -0.05);
}

void DungeonPreview::_look_at_door(int door)
{
    _door = clamp(door, 0, DOORS - 1);
    const double arc = _dungeon->rooms->door(_door).arc;
    walker().put(_dungeon->path.arc_point(arc - FROM_DOOR) + UP * 0.3f);
    walker().face(_dungeon->path.tangent_at(arc), -0.02);
}

void DungeonPreview::_stand_in_corridor(double arc, double height, double pitch)
{
    const Vector3 here = _dungeon->path.arc_point(arc);
    walker().put(here + UP * float(height));
    walker().face(_dungeon->path.arc_point(arc + 3) - here, radians(pitch));
    walker().fly(true, false);
}

// Things

void DungeonPreview::_add_heal_circle()
{
    add<HealCircle>(Record{{"n", ""}, {"p", walker().position}, {"r", 10}, {"rt", 0}, {"left", 30}}).position
        = walker().position;
}

void DungeonPreview::_add_light(const std::string& numbers)
{
    PointLight& light = walker().add<PointLight>("Testlicht");
    light.position.y = 1.2f;
    light.color = {0.45, 0.75, 1.0};
    std::sscanf(numbers.c_str(), "%f,%f,%f", &light.energy, &light.range, &light.steepness);
}

Task<> DungeonPreview::_test_door()
{
    constexpr int CLOSES_AT = 14, ENDS_AT = 30; // seconds
    DungeonRun& run = *_dungeon->run;
    const DungeonDoor& door = _dungeon->rooms->door(0);
    const auto is_open = [&] { return door.is_open() ? "true" : "false"; };
    _look_at_door(0);
    run.open_door(0, true);
    for (int i = 1; i <= ENDS_AT; ++i) {
        co_await after(1);
        print("TORTEST t=%d s Fortschritt %.2f offen=%s", i, door.progress(), is_open());
        if (i == CLOSES_AT)
            run.open_door(0, false);
    }
    print("TORTEST Ende, Fortschritt %.2f offen=%s", door.progress(), is_open());
    MainLoop::quit(tree());
}

Task<> DungeonPreview::_rain_numbers()
{
    for (int i = 1;; ++i) {
        const Vector3 place = walker().camera().to_world({float(i % 5 - 2) * 1.2f, -0.3f, -9});
        const bool is_critical = i % 4 == 0;
        DamageNumbers::spawn(*this, place, {is_critical ? 9 : 5, is_critical});
        co_await after(0.25);
    }
}

void DungeonPreview::frame(double)
{
    if (!_beam)
        return;
    const Vector3 from{1.2f, -0.5f, -6}, way = normalized(Vector3{-0.6f, 0.1f, -0.2f});
    const Camera& eyes = walker().camera();
    _beam->update_beam(eyes.to_world(from), eyes.to_world(from + way * 9));
}
