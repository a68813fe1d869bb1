/*
 * Leads the figure from the home map to another one and back, and prints where it stands on the
 * way. ready() runs in each world and picks the next leg by the map and by TestJourney, which the
 * tree keeps from one world to the next. The legs are coroutines that wait fixed times between
 * their requests, so that one has taken effect before the next builds on it.
 */
#include "game/app/start/travel_driver.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/session/map_travel.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>
#include <cstdio>

namespace {

constexpr const char* ZORIZE = "zorize_001";

// Her ways out of the town.
constexpr struct {
    const char *key, *quest, *line, *needs;
} JOURNEYS[] = {
    {"zorize-dungeon", "dungeon_betreten", "ZORIZETEST nehme die Quest Der Dungeon", ""},
    {"zorize-zedivavezid", "operation_zedivavezid_betreten", "ZEDIVAVEZIDTEST nehme die Quest Operation Zedivavezid",
        "operation_zedivavezid_zugang"},
    {"zorize-quest", "zeitreise_1862", "Test: nehme die Quest", ""},
};

// Outlives the worlds between which it leads.
struct TestJourney {
    // The first keeps the home map from sending the figure off again, the second tells a return
    // from a first start.
    bool has_left = false, comes_home = false;
    double way_out = 0; // seconds
};

} // namespace

void TravelDriver::ready()
{
    TestJourney& journey = tree().keep<TestJourney>();
    const MapProfile& map = map_profile(*this);
    // With --dungeon-test and --dungeon-return-test together, home sets has_left and goes to the
    // dungeon, _go_home() there sets comes_home, and the second time at home the lower branch
    // looks round and quits.
    if (map.is_home() && !journey.has_left && (is_asked_for("zeitreise-test") || is_asked_for("dungeon-test"))) {
        journey.has_left = true;
        is_asked_for("zeitreise-test") ? _leave_home() : _enter_dungeon();
    } else if (is_asked_for("dungeon-return-test")) {
        if (map.is_dungeon())
            _go_home();
        else if (map.is_home() && journey.comes_home)
            _look_round_at_home();
    }
}

// --zr-exit-test: where the figure is on its way out of the village, and at home.
void TravelDriver::step(double seconds)
{
    constexpr double INTERVAL = 0.5;
    if (!is_asked_for("zr-exit-test"))
        return;
    // Kept by the tree, so the time runs on through a change of map.
    double& time = tree().keep<TestJourney>().way_out;
    const double before = time;
    time += seconds;
    // Prints when a new half second begins: from 0.49 to 0.51 s the quotient goes from 0.98 to
    // 1.02 and its floor from 0 to 1. A step across several of them prints once.
    if (std::floor(time / INTERVAL) > std::floor(before / INTERVAL))
        print("Test: Karte %s t=%.1f Figur bei %s", map_profile(*this).current, time, text(player.position));
}

Task<> TravelDriver::_enter_dungeon()
{
    co_await after(2);
    change_map(world, MapProfile::DUNGEON);
}

Task<> TravelDriver::_leave_home()
{
    for (const std::string& place : tree().keep<CommandLine>().texts("home-pos")) {
        float x = 0, z = 0;
        // Both numbers are needed, or the place is skipped: "12,-30" gives x = 12 and z = -30.
        if (std::sscanf(place.c_str(), "%f,%f", &x, &z) != 2)
            continue;
        ask("teleport", {x, z});
        co_await after(6);
        print("Test: Figur in Wendelmoor bei %s", text(player.position));
    }
    co_await after(3);
    // Takes the first journey asked for and ends with it; the plain change_map() below is for when
    // none was.
    for (const auto& [key, quest, line, needed] : JOURNEYS) {
        if (!is_asked_for(key))
            continue;
        ask("zu_npc", {ZORIZE});
        co_await after(3);
        if (*needed)
            ask("quest_done", {needed});
        ask("set_level", {15});
        co_await after(2);
        print("%s bei Zorize an (Figur bei %s)", line, text(player.position));
        accept(ZORIZE, quest);
        co_return;
    }
    print("Test: wechsle in die Zeitreise");
    change_map(world, MapProfile::ZEITREISE);
}

Task<> TravelDriver::_go_home()
{
    co_await after(6);
    const bool is_empty = bag_of(player)->count_item("shock_m4_schwarz") == 0;
    print("RUECKTEST im Dungeon, gehe zurueck (Portal): Tasche leer: %s", yes(is_empty));
    // Set before the change of map, because ready() in the next world reads it.
    tree().keep<TestJourney>().comes_home = true;
    change_map(world, MapProfile::HOME);
}

Task<> TravelDriver::_look_round_at_home()
{
    co_await after(8);
    // She may not be found; the distance is then told as -1.
    const Node3D* zorize = world.find_npc(ZORIZE);
    print("RUECKTEST in Wendelmoor: Figur bei %s, Abstand zu Zorize %.1f m", text(player.position),
        zorize ? zorize->position.distance(player.position) : -1.f);
    print("RUECKTEST fertig");
    quit();
}
