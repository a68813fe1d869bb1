#include "game/core/map_exits.h"
#include "game/people/ai/companion_brain.h"
#include "game/people/ai/companions.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/session/map_exit.h"
#include "physics/physics_world.h"
#include "play/match.h"

#include <gtest/gtest.h>

struct Friends : Match {
    PlayerCharacter& own = add(1000); // on her machine
    PlayerCharacter& anna = on_server(own);
    Companions& companions = *world().part<Companions>();
    PlayerCharacter& call(double seconds = 0) { return *companions.spawn_companion(anna, seconds); }
};

TEST(Companion, StaysNearAndCatchesUp)
{
    Friends friends;
    PlayerCharacter& zorize = friends.call();
    EXPECT_NEAR(zorize.position.flat_distance(friends.anna.position), CompanionBrain::APPEAR_DISTANCE, 0.1);
    const struct {
        const char* what;
        Vector3 place;
        double seconds;
    } CASES[] = {{"she walks", {30, 0, 0}, 8}, {"upstairs", {30, 3, 0}, 2}, {"too far: at once", {-150, 0, 0}, 1}};
    for (GameWorld* world : {&friends.world(), &friends.world_on(friends.own.tree())})
        world->add<StaticBody>(Shape::box({20, 0.2f, 20}, {30, 2.9f, 0}), WORLD, "Ceiling");
    for (const auto& c : CASES) {
        friends.anna.forces.server_move_to(c.place);
        friends.run(c.seconds);
        EXPECT_LT(zorize.position.distance(friends.anna.position), 6) << c.what;
        EXPECT_NEAR(zorize.position.y, c.place.y, 1.5) << c.what;
    }
}

TEST(Companion, AppearsBesideFurniture)
{
    Friends friends;
    friends.world().add<StaticBody>(Shape::box({4, 0.9f, 1}, {0, 0.45f, 1.8f}), WORLD, "Cupboard");
    const PlayerCharacter& zorize = friends.call();
    EXPECT_LT(zorize.position.z, 1.3f - zorize.radius);
}

TEST(Companion, ShootsWhoeverIsAfterThem)
{
    Friends friends;
    friends.call();
    const Vector3 beside{40, 0, 0}; // ahead her friend would stand in the line of fire, until one of them steps aside
    Handle<StreetEnemy> enemy
        = static_cast<StreetEnemy&>(friends.world().spawn(friends.world().enemies, {{"t", "enemy"}, {"p", beside}}));
    friends.run(10);
    EXPECT_TRUE(!enemy || !enemy->is_alive());
    EXPECT_TRUE(friends.anna.is_alive());
}

TEST(Companion, ShootsPeopleOfOtherFactions)
{
    Friends friends;
    friends.call();
    PlayerCharacter& ben = friends.on_server(friends.add(1001, 1, {-30, 0, 4}));
    friends.run(20); // protected at first, and she may miss once
    EXPECT_FALSE(ben.is_alive());
}

TEST(Companion, IsOnlyHurtForAWhile)
{
    Friends friends;
    PlayerCharacter& zorize = friends.call();
    friends.run(1);
    EXPECT_FALSE(zorize.brain->is_protected());
    damage_player(zorize, {.amount = 1000});
    EXPECT_TRUE(zorize.brain->is_protected());
    friends.run(14);
    EXPECT_TRUE(zorize.brain->is_protected());
    friends.run(2);
    EXPECT_FALSE(zorize.brain->is_protected());
    EXPECT_TRUE(zorize.is_alive());
}

TEST(Companion, LeavesInTimeOrWithHerFriend)
{
    Friends friends;
    friends.call(3);
    friends.run(2.5);
    EXPECT_TRUE(friends.companions.has_companion(1000));
    friends.run(5);
    EXPECT_FALSE(friends.companions.has_companion(1000));
    friends.call();
    friends.run(8);
    friends.anna.health.take_damage(1000, nullptr);
    friends.run(0.1);
    EXPECT_FALSE(friends.companions.has_companion(1000));
}

TEST(Companion, PutsHerPistolDownToLeave)
{
    Friends friends;
    const PlayerCharacter& zorize = friends.call(3);
    static_cast<StreetEnemy&>(
        friends.world().spawn(friends.world().enemies, {{"t", "enemy"}, {"p", Vector3{0, 0, -40}}}))
        .state.health
        = 100000;
    friends.run(2.5);
    EXPECT_TRUE(zorize.motion.aiming);
    friends.run(1);
    ASSERT_TRUE(friends.companions.has_companion(1000));
    EXPECT_FALSE(zorize.motion.aiming);
}

TEST(Companion, FollowsIntoATunnel)
{
    Friends friends;
    PlayerCharacter& zorize = friends.call();
    friends.world().exits.tunnels.push_back({[](Vector3 point) { return point.x > 20; },
        [](Vector3 leader) {
            return leader - Vector3{2, 0, 0};
        }});
    const struct {
        const char* what;
        float x;
        bool is_put_there;
    } CASES[] = {{"in", 24, true}, {"on", 30, false}, {"far on", 45, true}, {"out", 10, true}};
    for (const auto& c : CASES) {
        friends.anna.forces.server_move_to({c.x, 0, 0});
        const Vector3 before = zorize.position;
        friends.run(0.7);
        EXPECT_EQ(zorize.position.distance(before) > 6, c.is_put_there) << c.what;
    }
}

// One sees her through the window, but the way out leads through two other rooms. Mostly it takes her ten seconds, but
// now and then she steers back in at the last door.
TEST(Companion, FindsTheDoorsOfAHouse)
{
    constexpr int TRIES = 10;
    int quick = 0;
    for (int i = 0; i < TRIES; ++i) {
        Friends friends;
        GameWorld& world = friends.world();
        const auto wall = [&world](Vector3 size, Vector3 middle) {
            world.add<StaticBody>(Shape::box(size, middle), WORLD, "Wall");
        };
        wall({0.2f, 1, 8}, {20, 0.5f, 0}); // below the window
        wall({0.2f, 1, 8}, {20, 2.5f, 0});
        wall({12, 3, 0.2f}, {26, 1.5f, -4});
        wall({12, 3, 0.2f}, {26, 1.5f, 4});
        for (const auto& [x, side] : {std::pair{24.f, 1}, {28, -1}, {32, 1}}) // a door at one end of each
            wall({0.2f, 3, 6.8f}, {x, 1.5f, -0.6f * float(side)});
        world.open_ground.enclosed.push_back(
            [](Vector3 point, double) { return point.x > 20 && point.x < 32 && std::abs(point.z) < 4; });
        PlayerCharacter& zorize = friends.call();
        zorize.position = {22, 0, -2};
        friends.run(25);
        quick += zorize.position.flat_distance(friends.anna.position) < 6;
    }
    EXPECT_GT(quick, TRIES / 2);
}

// Trunks stand so close that each sends her back to the last one.
TEST(Companion, FindsHerWayOutOfAWood)
{
    Friends friends;
    Random random(1862);
    for (int i = 0; i < 200; ++i)
        friends.world().add<StaticBody>(
            Shape::cylinder(0.4f, 6, {float(random.real(12, 42)), 3, float(random.real(-15, 15))}), WORLD, "Trunk");
    constexpr int TRIES = 24;
    int quick = 0;
    for (int i = 0; i < TRIES; ++i) {
        PlayerCharacter& zorize = friends.call();
        do
            zorize.position = {float(random.real(25, 40)), 0, float(random.real(-12, 12))};
        while (physics(zorize).touches_cylinder(zorize.position + UP, 0.5f, 1, WORLD));
        friends.run(60);
        quick += zorize.position.flat_distance(friends.anna.position) < 6;
    }
    EXPECT_GE(quick, TRIES - 3);
}

// Who walks out of a map is gone before his machine tells that he was out.
TEST(Companion, GoesAlongOutOfTheMap)
{
    Friends friends;
    GameWorld& world = friends.world();
    world.add<MapExit>([](Vector3 place) { return place.x > 20; });
    EXPECT_TRUE(world.exits.is_exit({19.8f, 0, 3}));
    EXPECT_FALSE(world.exits.is_exit({17, 0, 3})) << "who left the game there has left her, too";
}
