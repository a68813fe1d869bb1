/*
 * Plays scripted tries in the village and prints what came of them. ready() starts one coroutine
 * for each option given; these wait until the world stands, ask() for items, places and quests,
 * and turn the figure or press actions through Input as a person would. They share one figure with
 * its view and its hands, so options given together act on the same one. Taking pictures ends the
 * program, while the visit goes on reporting for as long as the world runs.
 */
#include "game/app/start/village_driver.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/constellation_data.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sternbilder.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "game/looks/effects/effects.h"
#include "game/looks/effects/lying_bbs.h"
#include "game/maps/village/shooting_range.h"
#include "game/maps/village/village_sky.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/combat/ctf_point.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/sling_flight.h"
#include "input/input.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "render/label3d.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

static constexpr const char* SLING = "steinschleuder";
static constexpr const char* KEEPSAKE = "sternenkarte"; // shows constellations
static constexpr double ARRIVAL = 12;                   // seconds until all stands and has been told

void VillageDriver::ready()
{
    // All options given are started in this order; ready() doesn't wait for one to finish before
    // the next.
    const struct {
        const char* key;
        Task<> (VillageDriver::*run)();
    } TESTS[] = {{"zr-sling-test", &VillageDriver::_try_sling}, {"zr-scheibe-test", &VillageDriver::_shoot_at_target},
        {"zr-viv-test", &VillageDriver::_visit}, {"zr-tafel-test", &VillageDriver::_read_sign},
        {"zr-exit-test", &VillageDriver::_leave}, {"zr-shot", &VillageDriver::_take_pictures}};
    for (const auto& [key, run] : TESTS)
        if (is_asked_for(key))
            (this->*run)();
    if (is_asked_for("zr-fest"))
        if (VillageSky* sky = world.find<VillageSky>())
            sky->start_fest(120);
}

void VillageDriver::_look(double yaw, double pitch)
{
    // turn() takes differences, so the present angles are taken off: from yaw 0.25 to yaw 1 it
    // turns by 0.75.
    player.turn(float(yaw) - player.rotation.y, float(pitch) - player.head.rotation.x);
}

void VillageDriver::_shoot()
{
    Input& input = tree().keep<Input>();
    input.feed(SHOOT, *this, 1);
    // The callers wait 0.25 s or more after a shot, so this has let go before they press again.
    call_after(0.1, [this, &input] { input.feed(SHOOT, *this, 0); });
}

// The sling

Task<> VillageDriver::_take_sling()
{
    co_await after(ARRIVAL);
    ask("give_item", {SLING, 1});
    co_await after(3);
    int slot = 0;
    // Ends at the last slot even if the sling isn't there; the line printed below then says that
    // it isn't active.
    while (slot < SLOT_COUNT - 1 && player.hands.slot_item(slot) != ItemKind::SLING)
        ++slot;
    player.hands.select_slot(slot);
    print("Test: Schleuder auf Slot %d gewaehlt, aktiv: %s", slot, yes(player.hands.active_item() == ItemKind::SLING));
}

Task<> VillageDriver::_try_sling()
{
    Task<> taking = _take_sling();
    co_await taking;
    co_await after(3);
    const SlingFlight flight({}, {0, 0, -1}, 0);
    // So soon after the shot the way flown still points almost as it was thrown. A place 0.1 up
    // and 1 ahead would give 5.71 degrees.
    const Vector3 early = flight.position_at(0.05);
    print("Test: Schleuder schiesst, Zielwinkel %.2f Grad, Ort nach 0,5 s / 1 s: %s / %s",
        degrees(std::atan2(early.y, -early.z)), text(flight.position_at(0.5)), text(flight.position_at(1)));
    // A negative pitch looks down, so the shot meets the ground close by and there is something to
    // bounce.
    _look(player.rotation.y, -0.4);
    _shoot();
    co_await after(0.25);
    // The shot was 0.25 s ago. From here each frame is told until 1.5 s after it.
    for (const double shot = tree().seconds() - 0.25; tree().seconds() - shot < 1.5;) {
        const LyingBBs* lying = world.part<LyingBBs>();
        // 18 s have passed before the shot: ARRIVAL's 12 and 3 more in _take_sling(), then 3 here.
        // The first line therefore shows about 18.25. LyingBBs is added only with a display, hence
        // the check.
        print("Test: t=%.2f abprallende BBs: %d, liegende (Zaehler): %d", 18 + tree().seconds() - shot,
            Effects::bouncing_bbs(world), lying ? int(lying->count()) : 0);
        co_await after_frames(1);
    }
}

// Fires a series at the first target found, then goes to the board and prints what it shows.
// Without a target there is no range to look for the board in, so it ends early.
Task<> VillageDriver::_shoot_at_target()
{
    constexpr Vector3 BOARD{66.5f, 0, -38}; // with the best results
    constexpr float LOWER = 0.075f;         // a sling throws upwards
    Task<> taking = _take_sling();
    co_await taking;
    const Handle<RangeTarget> target = world.find<RangeTarget>();
    if (!target) {
        print("Test: kein Schiessstand");
        co_return;
    }
    const Node& range = *target->parent();
    const Vector3 middle = target->world_position();
    // The same z as the target, so the figure stands straight across from it.
    ask("teleport", {ShootingRange::LINE_X + 0.5, middle.z});
    co_await after(2);
    face(middle + UP * 1.2f);
    // Has to follow face(), since it changes the view that face() has set: 0.075 radians are about
    // 4.3 degrees.
    player.turn(0, -LOWER);
    // With 1.1 s after each shot the series takes about 15.4 s.
    for (int shot = 1; shot <= 14; ++shot) {
        print("Test: Schuss %d von %s", shot, text(player.position));
        _shoot();
        co_await after(1.1);
    }
    co_await after(3);
    // 3 along x and 4 along z put the figure 5 m from the board.
    ask("teleport", {BOARD.x + 3, BOARD.z + 4});
    co_await after(2);
    face({BOARD.x, world.ground.height_at(BOARD.x, BOARD.z) + 2, BOARD.z});
    // Looked for below the target's parent, so that a label elsewhere in the world isn't taken.
    // Its lines are joined to keep the answer on one line of the console.
    if (const auto* board = range.find<Label3D>()) // the first one
        print("Test: Anzeige: %s", joined(split_list(board->text, '\n'), " | "));
}

// People and places

Task<> VillageDriver::_visit()
{
    const CommandLine& line = tree().keep<CommandLine>();
    // world_parts.cpp adds a DayCycle on every map and machine, so there is one to refer to.
    DayCycle& day = *world.part<DayCycle>();
    co_await after(10);
    if (line.has("zeit"))
        day.set_test_index(line.whole("zeit"));
    float x = 9, z = -93.5f;
    // sscanf leaves alone what it can't read: without --pos the place stays at 9, -93.5, and "5"
    // changes only x.
    std::sscanf(line.text("pos").c_str(), "%f,%f", &x, &z);
    ask("teleport", {x, z});
    co_await after(2);
    _look(line.number("yaw"), line.number("pitch", -0.12));
    if (line.has("zr-effekt"))
        RealmSession::of(world).looks.use_badge(KEEPSAKE);
    _show_constellation(day);
    co_await after(1);
    // Comes 3 s before the talk, so that the talk meets the quests as they are after the reset.
    if (line.has("reset"))
        ask("quest_reset", {line.text("reset")});
    co_await after(3);
    if (const std::string npc = line.text("talk"); !npc.empty()) {
        print("Test: spreche %s an", npc);
        world.part<QuestManager>()->talk_to(npc);
    }
    co_await after(2);
    print("Test: Tasche: %s | Leiste: %s", bag_text(), bar_text());
    _tell_quests();
    print("Test: %d Eroberungspunkte, %d PvE-Gebiete", count(CTF_POINTS), pve_zones(*this).zones().size());
    for (;;) {
        _tell_people();
        co_await after(6);
    }
}

void VillageDriver::_show_constellation(DayCycle& day)
{
    const std::string name = text_of("sternbild");
    if (name.empty())
        return;
    const std::vector<Constellation>& figures = Constellation::all();
    // Either the name or the code will do; the first match counts.
    const auto figure = std::ranges::find_if(
        figures, [&](const Constellation& known) { return known.name == name || known.code == name; });
    if (figure == figures.end())
        return print("Test: Das Sternbild %s gibt es nicht.", name);
    world.add<ConstellationFigure>(day, *figure);
    // face() wants a point, so the direction is followed 200 m out from the eye.
    face(player.eye() + ConstellationFigure::center_direction(day, *figure) * 200);
}

void VillageDriver::_tell_quests() const
{
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests)
            print("Test: %s hat %s, fuer meine Fraktion: %s", npc.definition.id, quest.id,
                yes(quest.allows(player.team)));
}

// Those who walk about, and whom --npc= names.
void VillageDriver::_tell_people() const
{
    // People who stand still are left out unless they are named, which keeps the repeated report
    // short.
    const std::vector<std::string> wanted = split_list(text_of("npc"));
    for (const QuestNpc& npc : all(QUEST_NPCS))
        if (npc.definition.movement != NpcMovement::NONE
            || std::ranges::find(wanted, npc.definition.id) != wanted.end())
            print("Test: %s bei %s, da: %s, weg: %s", npc.definition.id, text(npc.position), yes(npc.is_here()),
                yes(npc.is_gone()));
}

Task<> VillageDriver::_read_sign()
{
    co_await after(ARRIVAL);
    const Handle<ReadableSign> sign = first(READABLE_SIGNS);
    if (sign) {
        const Vector3 place = sign->world_position();
        ask("teleport", {place.x + 1.5, place.z + 1.5});
        co_await after(10);
        face(place + UP * 1.5f);
    }
    // The sign is asked about first, so without one its place isn't read and "keine" is printed.
    // Height doesn't count; 1.5 m along both axes leaves about 2.1 m to the sign.
    const bool is_near = sign && sign->world_position().flat_distance(player.position) <= ReadableSign::READ_DISTANCE;
    print("Test: Tafel in Reichweite: %s, Figur bei %s", is_near ? sign->id : "keine", text(player.position));
    if (is_near)
        sign->toggle();
}

// Only puts the figure there. Where it gets to is told by TravelDriver::step(), which listens to
// the same option.
Task<> VillageDriver::_leave()
{
    co_await after(ARRIVAL);
    print("Test: teleportiere vor den Torbogen");
    ask("teleport", {0, -147.4});
}

// Pictures

Task<> VillageDriver::_take_pictures()
{
    const CommandLine& line = tree().keep<CommandLine>();
    // Without ".png" rfind() gives npos, and substr() then keeps the whole name.
    const std::string file = line.text("zr-shot"), stem = file.substr(0, file.rfind(".png"));
    const double wait = line.number("zr-wait", 20);
    const int count = std::max(line.whole("zr-serie", 1), 1);
    // The wait is split so that TOGGLE_CHAR comes 6 s before the first picture: 20 becomes 14 and
    // 6, while 4 becomes 0 and 4.
    co_await after(std::max(wait - 6, 0.0));
    if (line.has("zr-char")) {
        Input& input = tree().keep<Input>();
        // Held over two frames, so that it is seen as pressed before it is let go.
        input.feed(TOGGLE_CHAR, *this, 1);
        co_await after_frames(2);
        input.feed(TOGGLE_CHAR, *this, 0);
    }
    co_await after(std::min(wait, 6.0));
    for (int i = 0; i < count; ++i) {
        print("Zeitreise-Test: Karte %s, Figur bei %s", map_profile(*this).current, text(player.position));
        // There is room for one name only, so half a second passes before the next one replaces
        // it. For a series of three, "a.png" becomes a_0.png, a_1.png and a_2.png; a single
        // picture keeps its name.
        tree().keep<Display>().save_as = count > 1 ? format("%s_%d.png", stem, i) : file;
        co_await after(0.5);
    }
    quit();
}
