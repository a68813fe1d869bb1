#include "game/maps/seasonal/sleigh.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/map_object_list.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_forces.h"
#include "play/match.h"

#include <gtest/gtest.h>

TEST(Sleigh, WaitsWhileSomebodyTalks)
{
    const struct {
        std::vector<int> asked_at;
        int goes_on_at;
    } CASES[] = {
        {{0}, 60}, {{0, 50}, 110}, {{0, 50, 100, 150, 200, 250}, 300}, // never longer than five minutes
        {{0, 50, 100, 150, 200, 250, 299}, 300}, {{0, 50, 250}, 310},  // it had driven on in between
    };
    for (const auto& c : CASES) {
        SleighHold hold;
        int last_held = -1;
        for (int second = 0; second < 400; ++second) {
            for (const int asked : c.asked_at)
                if (asked == second)
                    hold.ask();
            if (hold.pass(1))
                last_held = second;
        }
        EXPECT_EQ(last_held + 1, c.goes_on_at) << c.asked_at.size();
    }
}

TEST(Sleigh, RoundsTheTownWithoutAJump)
{
    // Points that aren't a metre apart, and a number too much
    const SleighRoute route(Array{0, 0, 2, 0, 4, 0, 4, 2, 4, 4, 2, 4, 0, 4, 0, 2, 7});
    ASSERT_TRUE(route.is_usable());
    EXPECT_DOUBLE_EQ(route.length(), 16);
    for (double at = -1; at < 33; at += 0.125) {
        const Vector2 step = route.point_at(at + 0.125) - route.point_at(at);
        EXPECT_NEAR(step.length(), 0.125, 1e-6) << at;
    }
    EXPECT_EQ(route.point_at(18), (Vector2{2, 0}));
    EXPECT_EQ(route.direction_at(2), (Vector2{1, 0}));
    EXPECT_FALSE(SleighRoute(Array{0, 0, 1, 0}).is_usable());
    EXPECT_FALSE(SleighRoute(Array{1, 1, 1, 1, 1, 1}).is_usable());
}

TEST(Sleigh, IsAtTheSamePlaceForAll)
{
    Party party([] { return make<Sleigh>(); }, {},
        [](Tree& tree) {
            tree.keep<MapObjectList>().set_server_objects(
                {{{"type", "light_chains"}, {"x", 0}, {"z", 0}, {"modus", "an"}}});
        });
    auto& sleigh = dynamic_cast<Sleigh&>(*party.server.scene());
    party.run(5); // a client that comes later would begin elsewhere by itself
    auto& shown = dynamic_cast<Sleigh&>(*party.join(1000).scene());
    party.run(2);
    auto apart = [&](double a, double b) { // a round may end meanwhile
        return sleigh.frame_at(a).place().distance(sleigh.frame_at(b).place());
    };
    EXPECT_LT(apart(shown.distance_now(), sleigh.distance_now()), 0.3f);

    const double start = sleigh.distance_now();
    party.run(2);
    EXPECT_NEAR(apart(sleigh.distance_now(), start), 2 * 5 / 3.6, 0.1);
    sleigh.hold();
    party.run(1);
    const double place = shown.distance_now();
    party.run(5);
    EXPECT_LT(apart(sleigh.distance_now(), place), 0.3f);
    EXPECT_LT(apart(shown.distance_now(), place), 0.01f);
}

TEST(Sleigh, ComesAndGoesOnServersThatRunForMonths)
{
    Match match({}, [](GameWorld& world) { world.add<Sleigh>(); });
    const auto day_from_now = [](int days) {
        const Moment day = local_moment(unix_time() + days * 86400.0);
        return format("%02d.%02d.", day.day, day.month);
    };
    match.world().part<DayCycle>()->start_on(unix_time() - 100 * 86400.0);
    for (const int first : {-1, -101}) {
        match.server.keep<MapObjectList>().set_server_objects({{{"type", "light_chains"}, {"x", 0}, {"z", 0},
            {"von", day_from_now(first)}, {"bis", day_from_now(first + 2)}}});
        match.run(2);
        EXPECT_EQ(match.world().part<Sleigh>()->is_active(), first == -1);
    }
}

TEST(Sleigh, PushesPeopleAsideAndRunsNobodyOver)
{
    Match match({}, [](GameWorld& world) { world.add<Sleigh>(); });
    PlayerCharacter& anna = match.add(1000);
    const std::vector<Record> settings = {{{"type", "light_chains"}, {"x", 0}, {"z", 0}, {"modus", "an"}}};
    for (Tree* tree : {&match.server, &anna.tree()})
        tree->keep<MapObjectList>().set_server_objects(settings);
    const Sleigh& sleigh = *match.world_on(anna.tree()).part<Sleigh>();
    match.run(2);
    ASSERT_TRUE(sleigh.is_active());
    const Transform road = sleigh.frame_at(sleigh.distance_now() + 16);
    const Vector3 start = road.place() + road.axis(2) * 0.3f;
    match.on_server(anna).forces.server_move_to(start);
    bool was_run_over = false;
    for (int i = 0; i < 150; ++i) {
        match.run(0.1);
        const Vector3 from_sleigh = sleigh.frame_at(sleigh.distance_now()).inverse() * anna.position;
        was_run_over |= std::abs(from_sleigh.x) < 1.9f && std::abs(from_sleigh.z) < 0.85f;
    }
    EXPECT_FALSE(was_run_over);
    EXPECT_GT(anna.position.flat_distance(start), 0.5f);
    EXPECT_NEAR(anna.position.y, start.y, 0.1f);
    EXPECT_LT(match.on_server(anna).position.distance(anna.position), 0.3f);

    const Vector3 next = sleigh.frame_at(sleigh.distance_now() + 16).place();
    match.on_server(anna).forces.server_move_to(next);
    match.run(1);
    match.on_server(anna).state.protection_left = 0;
    damage_player(match.on_server(anna), {.amount = 1000, .forced = true});
    for (int i = 0; i < 150; ++i) {
        match.run(0.1);
        ASSERT_LT(anna.position.flat_distance(next), 0.1f) << "who is down lies still";
    }
}
