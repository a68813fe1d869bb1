#include "game/core/teams.h"
#include "game/looks/figures/classic_figure.h"
#include "game/looks/figures/look_figure.h"
#include "game/people/bots/ghost_brain.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/way_search.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "play/match.h"
#include "system/workers.h"

#include <gtest/gtest.h>

// Bots are free to do something else first.
static double seconds_until(Match& match, const PlayerCharacter& player, bool is_alive)
{
    double seconds = 0;
    for (; player.is_alive() != is_alive && seconds < 300; ++seconds)
        match.run(1);
    return seconds;
}

static GhostBrain& brain_of(PlayerCharacter& ghost) { return static_cast<GhostBrain&>(*ghost.brain); }

static void build_camps(GameWorld& world)
{
    Node3D& spawns = world.add<Node3D>("TeamSpawns");
    for (int team = 0; team < Teams::COUNT; ++team)
        spawns.add<Node3D>(Teams::SPAWN_NODES[team]);
}

// Two walls with a gate between them, and one behind it.
static void build_town(GameWorld& world)
{
    build_camps(world);
    auto wall = [&](Vector3 size, Vector3 middle) { world.add<StaticBody>(Shape::box(size, middle), WORLD, "Wall"); };
    wall({40, 4, 1}, {-24, 2, -20});
    wall({40, 4, 1}, {24, 2, -20}); // the gate is 8 m wide
    wall({1, 4, 30}, {10, 2, -40});
    wall({30, 4, 6}, {-76.79f, 2, 60});
    wall({30, 4, 6}, {-46.19f, 2, 60}); // nobody fits between these two
    world.add<StaticBody>(Shape::box({24, 2, 6}, {60, 1, 60}), WALK_ONLY, "Pond");
    world.add<StaticBody>(Shape::box({24, 2, 1}, {60, 1, 100}), ENEMY_ONLY, "Garage");
}

TEST(WaySearch, LeadsThroughTheGate)
{
    Match match({}, build_town);
    auto& walker = match.world().add<CapsuleBody>("Walker", 0, WORLD);
    const struct {
        const char* what;
        Vector3 from, to;
        bool is_found;
        float least = 0; // metres
        bool hunts = false;
    } CASES[] = {
        {"straight on", {0, 0, 10}, {30, 0, 10}, true},
        {"through the gate", {-30, 0, 0}, {-30, 0, -30}, true},
        {"round two corners", {30, 0, 0}, {30, 0, -40}, true},
        {"into a wall: next to it", {0, 0, 0}, {-24, 3, -20}, true},
        {"off the map: to its edge", {0, 0, 150}, {0, 0, 260}, false},
        {"round two houses", {-61, 0, 50}, {-61, 0, 70}, true, 60},
        {"round a pond", {60, 0, 50}, {60, 0, 70}, true, 28},
        {"enemies round the garage", {60, 0, 90}, {60, 0, 110}, true, 28, true},
    };
    for (const auto& c : CASES) {
        WaySearch path(walker, c.from, c.to, WaySearch::TOWN_CELL, c.hunts);
        for (int step = 0; !path.step(24); ++step)
            ASSERT_LT(step, 1000) << c.what;
        EXPECT_EQ(path.has_found(), c.is_found) << c.what;
        Vector3 from = c.from;
        float length = 0;
        for (Vector3 to : path.points()) {
            EXPECT_FALSE(physics(match.world()).ray(from + UP, to + UP, WORLD)) << c.what;
            length += from.flat_distance(to);
            from = to;
        }
        EXPECT_LT(from.flat_distance(c.to), c.is_found ? 4.f : 62.f) << c.what;
        EXPECT_GT(length, c.least) << c.what;
    }
}

TEST(WaySearch, LeadsDownAStairThatWindsBelowItself)
{
    Match match({}, [](GameWorld& world) {
        const auto box = [&world](Vector3 from, Vector3 to) {
            world.add<StaticBody>(Shape::box(to - from, (from + to) / 2), WORLD, "House");
        };
        box({-4, 2.8f, -4}, {4, 3, 4}); // the upper floor
        for (int step = 0; step < 8; ++step) {
            const float x = 4 + 0.5f * float(step), drop = 0.19f * float(step);
            box({x, 0, -4}, {x + 0.5f, 3 - drop, 0});
            box({x, 0, 0}, {x + 0.5f, 0.1f + drop, 4});
        }
        for (const float z : {-4.f, 4.f})
            box({-4, 0, z - 0.1f}, {8, 6, z + 0.1f});
        box({8, 0, -4}, {8.2f, 6, 4});
        box({-4.2f, 0, -4}, {-4, 6, -1}); // the door is in the middle
        box({-4.2f, 0, 1}, {-4, 6, 4});
        box({-4.2f, 2.2f, -1}, {-4, 6, 1});
    });
    auto& walker = match.world().add<CapsuleBody>("Walker", 0, WORLD);
    WaySearch path(walker, {0, 3, -2}, {-12, 0, 0}, WaySearch::DOOR_CELL);
    while (!path.step(24)) {}
    EXPECT_TRUE(path.has_found());
}

TEST(Ghost, FindsItsEnemyBehindTheWallAndHitsHim)
{
    Match match({}, build_town);
    GhostManager& ghosts = *match.world().part<GhostManager>();
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {-30, 0, -32}));
    match.run(10); // protected at first
    PlayerCharacter& ghost = *ghosts.spawn(1, GhostSight::MODE_ALL, "", 1);
    ghost.position = {-30, 0, 0};
    EXPECT_GT(seconds_until(match, anna, false), 3) << "nobody shoots through walls";
    EXPECT_FALSE(anna.is_alive());
    EXPECT_EQ(ghost.state.protection_left, 0) << "who attacks gives it up";
}

TEST(Ghost, HelpsWhoLiesOnItsOwnStoreyOfTheBunker)
{
    for (const float storey : {0.f, 4.f}) {
        Match match({}, [](GameWorld& world) {
            build_camps(world);
            world.add<StaticBody>(Shape::box({4, 0.2f, 4}, {0, 3.9f, 0}), WORLD, "Ceiling");
        });
        map_profile(match.world()).current = MapProfile::BUNKER;
        GhostManager& ghosts = *match.world().part<GhostManager>();
        PlayerCharacter &ghost = *ghosts.spawn(1, GhostSight::MODE_ALL, "", 0),
                        &mate = *ghosts.spawn(1, GhostSight::MODE_ALL, "", 0);
        ghost.position = {3, 0, 0};
        mate.position = {0, storey, 0};
        mate.state.protection_left = 0;
        mate.health.take_damage(1000, nullptr);
        match.run(6);
        EXPECT_EQ(mate.is_alive(), storey == 0);
        EXPECT_NE(brain_of(ghost).plans.intent(), GhostPlans::REVIVE);
    }
}

TEST(Ghost, GoesOnWhenItsEnemyIsDown)
{
    Match match({}, build_camps);
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {0, 0, -190}));
    PlayerCharacter& ghost = *match.world().part<GhostManager>()->spawn(1, GhostSight::MODE_ALL, "", 0);
    ghost.position = {0, 0, 150};
    match.run(2); // on patrol, far from everybody
    const GhostPlans& plans = brain_of(ghost).plans;
    ghost.rotation.y = 0;
    anna.forces.server_move_to(ghost.position - Vector3{0, 0, 60});
    for (int i = 0; i < 100 && !(plans.intent() == GhostPlans::FIGHT && plans.goal()); ++i)
        match.run(0.1);
    ASSERT_EQ(plans.intent(), GhostPlans::FIGHT);
    anna.state.protection_left = 0;
    anna.health.take_damage(1000, nullptr);
    match.run(15); // it still comes nearer, and may look round
    const Vector3 before = ghost.position;
    float farthest = 0;
    for (int i = 0; i < 15; ++i) {
        match.run(1);
        farthest = std::max(farthest, ghost.position.distance(before));
    }
    EXPECT_GT(farthest, 5);
}

// It waits now here, now there, and that is no reason to give up.
TEST(Ghost, LurksRoundTheHouseOfItsEnemy)
{
    Match match({}, [](GameWorld& world) {
        build_camps(world);
        for (const Vector3 side : {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}) {
            const Vector3 size{side.x == 0 ? 6 : 0.5f, 4, side.z == 0 ? 6 : 0.5f};
            world.add<StaticBody>(Shape::box(size, Vector3{0, 2, -60} + side * 3), WORLD, "Wall");
        }
    });
    match.add(1000, 0, {0, 0, -60});
    PlayerCharacter& ghost = *match.world().part<GhostManager>()->spawn(1, GhostSight::MODE_ALL, "", 1);
    ghost.position = {0, 0, -30};
    match.run(1);
    for (int second = 0; second < 150; ++second) {
        match.run(1);
        ASSERT_EQ(brain_of(ghost).plans.intent(), GhostPlans::HUNT) << "after " << second << " s";
    }
}

TEST(Ghost, LeavesPeopleAloneThatAreNotItsMakers)
{
    Match match({}, build_camps);
    GhostManager& ghosts = *match.world().part<GhostManager>();
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {0, 0, -15}));
    PlayerCharacter& ghost = *ghosts.spawn(1, GhostSight::MODE_GM, "Bert#1234", 1);
    match.run(15);
    EXPECT_TRUE(anna.is_alive());
    EXPECT_FALSE(brain_of(ghost).sight.target());
    ghosts.set_mode_all(GhostSight::MODE_ALL);
    seconds_until(match, anna, false);
    EXPECT_FALSE(anna.is_alive());
}

TEST(Ghost, HelpsAMateUpBehindALowFence)
{
    Match match({}, [](GameWorld& world) {
        build_camps(world);
        world.add<StaticBody>(Shape::box({0.1f, 0.9f, 80}, {12, 0.45f, 0}), WALK_ONLY, "Fence");
    });
    GhostManager& ghosts = *match.world().part<GhostManager>();
    PlayerCharacter& anna = match.on_server(match.add(1000, 2, {25, 0, 0}));
    PlayerCharacter& ghost = *ghosts.spawn(2, GhostSight::MODE_ALL, "", 0.5);
    match.run(11);
    ghost.position = {0, 0, 0};
    anna.health.take_damage(1000, nullptr);
    ASSERT_FALSE(anna.is_alive());
    seconds_until(match, anna, true);
    EXPECT_TRUE(anna.is_alive());
}

// It shied away from the walls behind him.
TEST(Ghost, HelpsAMateUpWhoLiesInACorner)
{
    Match match({}, [](GameWorld& world) {
        build_camps(world);
        world.add<StaticBody>(Shape::box({1, 3, 9}, {26, 1.5f, -3.5f}), WORLD, "Wall");
        world.add<StaticBody>(Shape::box({9, 3, 1}, {22, 1.5f, 1.5f}), WORLD, "Wall");
    });
    PlayerCharacter& anna = match.on_server(match.add(1000, 2, {24.9f, 0, 0.4f}));
    PlayerCharacter& ghost = *match.world().part<GhostManager>()->spawn(2, GhostSight::MODE_ALL, "", 0.5);
    match.run(11);
    double seconds = 0;
    for (int i = 0; i < 12; ++i) {
        ghost.position = {5, 0, float(20 - 10 * (i % 3))};
        anna.health.take_damage(1000, nullptr);
        ASSERT_FALSE(anna.is_alive());
        seconds += seconds_until(match, anna, true);
        match.run(11);
    }
    EXPECT_LT(seconds / 12, 9.5);
}

TEST(Ghost, IsPushedAboutAlsoWhileItIsDown)
{
    Match match({}, build_camps);
    PlayerCharacter& ghost = *match.world().part<GhostManager>()->spawn(2, GhostSight::MODE_ALL, "", 0.5);
    match.run(11); // protected at first
    ghost.health.take_damage(1000, nullptr);
    ASSERT_FALSE(ghost.is_alive());
    const Vector3 before = ghost.position;
    ghost.forces.server_push({1, 0, 0}, 0.5);
    match.run(1);
    EXPECT_NEAR(ghost.position.x - before.x, 9, 1);
}

TEST(Ghost, ByNightSeesOnlyWhoIsNearOrLit)
{
    const struct {
        bool is_lit;
        double darkness, factor;
    } CASES[] = {{false, 0, 1}, {false, 1, 0.28}, {true, 1, 1}, {false, 0.5, 0.64}};
    for (const auto& c : CASES)
        EXPECT_NEAR(GhostSight::sight_factor(c.is_lit, c.darkness), c.factor, 1e-9);
}

TEST(GhostManager, NumbersNeverReturnAndEachFactionHasOneScout)
{
    Match match({}, build_camps);
    GhostManager& ghosts = *match.world().part<GhostManager>();
    EXPECT_EQ(ghosts.spawn_many(0, 3, 1, "", 0.4), 3);
    EXPECT_EQ(ghosts.spawn_many(1, 25, 1, "", 0.4), GhostManager::MAX_GHOSTS - 3);
    auto scouts = [&] {
        std::array<int, 4> count{};
        for (const Record& row : ghosts.list().records())
            count[static_cast<std::size_t>(row.whole("team"))] += row.flag("scout");
        return count;
    };
    EXPECT_EQ(scouts(), (std::array{1, 1, 0, 0}));
    for (const Record& row : ghosts.list().records())
        if (row.flag("scout"))
            ghosts.remove_ghost(row.whole("id"));
    EXPECT_EQ(scouts(), (std::array{1, 1, 0, 0}));
    ghosts.clear();
    EXPECT_EQ(ghosts.ghost_count(), 0);
    ghosts.spawn(3, 1, "", 0.4);
    EXPECT_EQ(ghosts.list().records()[0].whole("number"), GhostManager::MAX_GHOSTS + 1);
}

// What bots wear is sewn beside the main loop. Until then they are soldiers, not invisible.
TEST(Ghosts, HaveABodyFromTheFirstPictureOn)
{
    struct Place : EmptyWorld {
        bool starts_session() const override { return false; }
    };
    Tree tree;
    tree.has_display = true;
    tree.keep<MapProfile>().current = Match::NOWHERE;
    tree.change_scene([] { return Owned<Node>(make<Place>()); });
    tree.advance(Tree::STEP);
    GameWorld& world = *tree.scene<GameWorld>();
    world.players.spawn({{"t", "player"}, {"id", -3}, {"ghost", true}, {"team", 1}, {"p", Vector3{}}});
    const PlayerCharacter& bot = *world.find_player(-3);
    tree.advance(Tree::STEP);
    EXPECT_TRUE(bot.find<CharacterFigure>());
    Workers::of(bot).finish();
    tree.advance(Tree::STEP);
    tree.advance(Tree::STEP);
    EXPECT_TRUE(bot.find<LookFigure>());
    EXPECT_FALSE(bot.find<ClassicFigure>());
}
