#include "game/play/items/bag_of.h"
#include "game/play/weapons/anti_drone.h"

#include "game/looks/clothing/andenken.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/player/player_supplies.h"
#include "game/play/realm/character_record.h"
#include "game/play/weapons/anti_drone_sight.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"
#include "play/match.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// One has the launcher in hand, one of another faction flies a camera drone, one looks on.
struct Hunt : Match {
    static constexpr double LOCK_TIME = 3; // the item's

    explicit Hunt(void (*furnish)(GameWorld&) = nullptr) : Match({}, furnish)
    {
        const auto load_items = [](Tree& tree) { ItemCatalog::of(*tree.scene()).load(tree.keep<CommandLine>()); };
        load_items(server);
        load_items(hunter.tree());
        auto& bag = *bag_of(server_side);
        bag.server_attach(CharacterRecord::normalize({{"level", 60}}, Andenken::of(world())));
        bag.server_add("antidrohne", 1);
        server_side.state.level = 60;
        target.supplies.give_drone();
        run(0.2);
        pilot.hands.select_slot(4);
        run(0.2);
    }
    void aim(double seconds)
    {
        press(hunter, ALT_FIRE);
        run(seconds);
    }
    AntiDrone* launch()
    {
        hunter.interceptor.to_server(&PlayerInterceptor::request_antidrone_launch, pilot.peer_id);
        run(0.2);
        return world().first(ANTI_DRONES);
    }
    bool run_until(const std::function<bool()>& holds, double seconds)
    {
        for (double time = 0; time < seconds && !holds(); time += 0.1)
            run(0.1);
        return holds();
    }

    PlayerCharacter& hunter = add(1000, 0, {}, {{"realm", true}});
    PlayerCharacter& pilot = add(1001, 1, {0, 0, -60});
    PlayerCharacter& onlooker = add(1002, 2, {20, 0, 0});
    PlayerCharacter &server_side = on_server(hunter), &target = on_server(pilot);
};

TEST(AntiDrone, HuntsACameraDroneDownAndComesBack)
{
    Hunt hunt;
    hunt.world().part<TeamMatch>()->server_start(600);
    hunt.press(hunt.pilot, JUMP); // up it goes
    hunt.aim(Hunt::LOCK_TIME);
    AntiDrone* drone = hunt.launch();
    ASSERT_TRUE(drone);
    hunt.run(0.5);
    EXPECT_TRUE(hunt.hunter.controls->antidrone_view) << "the sight's button is still held";
    const AntiDrone* seen = hunt.onlooker.first(ANTI_DRONES);
    ASSERT_TRUE(seen);
    EXPECT_LT(seen->position.distance(drone->position), 2) << "others see it where it is";
    EXPECT_LT(seen->position.z, -10);
    EXPECT_EQ(hunt.hunter.hands.slot_info(hunt.hunter.motion.active_slot), "Flug");

    EXPECT_TRUE(hunt.run_until([&] { return hunt.target.state.drone_recall; }, 3));
    EXPECT_TRUE(hunt.run_until([&] { return !hunt.pilot.motion.drone_deployed; }, 3)) << "it flies home";
    EXPECT_EQ(hunt.world().part<TeamMatch>()->round.hits[0][1], 1);
    EXPECT_TRUE(hunt.run_until([&] { return !hunt.world().first(ANTI_DRONES); }, 8));
    hunt.run(0.2);
    EXPECT_FALSE(hunt.hunter.controls->antidrone_view);
    EXPECT_FALSE(hunt.hunter.state.antidrone_out);
    EXPECT_NEAR(hunt.hunter.state.antidrone_wait, 3600, 30);
}

// Its owner goes to meet it, so that it turns downwards.
TEST(AntiDrone, StaysAboveTheGround)
{
    Hunt hunt;
    hunt.press(hunt.pilot, JUMP);
    hunt.run(1);
    hunt.press(hunt.pilot, JUMP, false);
    hunt.aim(Hunt::LOCK_TIME);
    Handle<AntiDrone> drone = hunt.launch();
    hunt.press(hunt.hunter, ALT_FIRE, false);
    hunt.press(hunt.hunter, MOVE_FORWARD);
    float lowest = 100;
    EXPECT_TRUE(hunt.run_until(
        [&] {
            lowest = drone ? std::min(lowest, drone->position.y) : lowest;
            return !drone;
        },
        10));
    EXPECT_GT(lowest, 0);
}

TEST(AntiDrone, TheServerChecksTheLock)
{
    const struct {
        const char* what;
        void (*change)(Hunt& hunt);
        bool starts;
    } CASES[] = {
        {"all is well", [](Hunt&) {}, true},
        {"let go for a moment",
            [](Hunt& hunt) {
                hunt.press(hunt.hunter, ALT_FIRE, false);
                hunt.run(0.2);
                hunt.aim(1);
            },
            false},
        {"too young", [](Hunt& hunt) { hunt.server_side.state.level = 3; }, false},
        {"the drone has landed", [](Hunt& hunt) { hunt.pilot.motion.drone_deployed = false; }, false},
        {"something else in the hand", [](Hunt& hunt) { hunt.hunter.motion.active_slot = 5; }, false},
        {"a wall between",
            [](Hunt& hunt) {
                hunt.world().add<StaticBody>(Shape::box({20, 20, 1}, {0, 0, -30}), WORLD, "Wand");
            },
            false},
    };
    for (const auto& c : CASES) {
        Hunt hunt;
        hunt.aim(Hunt::LOCK_TIME);
        c.change(hunt);
        hunt.run(0.1);
        EXPECT_EQ(hunt.launch() != nullptr, c.starts) << c.what;
    }
}

} // namespace

TEST(AntiDrone, CurvesHomeTighterTheNearerItsOwner)
{
    const double speed = 100 / 3.6;
    const struct {
        Vector3 heading, way;
        double degrees; // in a tenth of a second
    } CASES[] = {
        {{0, 0, -1}, {0, 0, 100}, 7},
        {{0, 0, -1}, {30, 0, 0}, 15.9},
        {{0, 0, -1}, {2, 0, 0}, 90},  // all it wants
        {{0, 1, 0}, {0, -100, 0}, 7}, // straight above its owner
        {{}, {5, 0, 0}, 0},
    };
    for (const auto& c : CASES) {
        const Vector3 next = AntiDrone::home_heading(c.heading, c.way, speed, 0.1);
        const Vector3 before = c.heading == Vector3{} ? normalized(c.way) : c.heading;
        EXPECT_NEAR(next.length(), 1, 1e-4);
        EXPECT_NEAR(degrees(std::acos(clamp(dot(next, before), -1.f, 1.f))), c.degrees, 0.1) << c.way.x;
    }
}

TEST(AntiDroneSight, LocksOnWhatStaysInTheMiddle)
{
    const Vector2 picture{1000, 500};
    const struct {
        std::vector<Vector2> points;
        int best;
    } CASES[] = {
        {{}, -1}, {{{95, 250}, {500, 455}}, -1},                                 // both at the edge
        {{{300, 250}, {600, 260}, {95, 250}}, 1}, {{{400, 250}, {600, 250}}, 0}, // equally near: the first
    };
    for (const auto& c : CASES)
        EXPECT_EQ(AntiDroneSight::nearest_to_middle(c.points, picture), c.best);

    DroneLock lock;
    EXPECT_TRUE(lock.is_lit()) << "a new one beeps at once";
    int beeps = 0;
    for (int i = 0; i < 15 * 60; ++i) {
        const bool was_lit = lock.is_lit();
        lock.hold(1 / 60.0, 15);
        beeps += lock.is_lit() && !was_lit;
    }
    EXPECT_NEAR(beeps, 15 * (1.5 + 14.5 / 3), 1);
}
