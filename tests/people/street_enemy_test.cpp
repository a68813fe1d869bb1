#include "game/core/fear_zones.h"
#include "game/core/pve_zones.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_zones.h"
#include "game/play/session/play_time.h"
#include "play/match.h"

#include <gtest/gtest.h>

static StreetEnemy& add_enemy(Match& match, const char* kind, Vector3 at, int target_peer = 0)
{
    GameWorld& world = match.world();
    return static_cast<StreetEnemy&>(world.spawn(world.enemies, {{"t", kind}, {"p", at}, {"tg", target_peer}}));
}

TEST(StreetEnemy, ComesRoundAWallAndStrikes)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({6, 4, 0.4f}, {0, 2, -10}), WORLD, "Wall"); // between the two
    });
    PlayerCharacter& anna = match.add(1000);
    PlayerCharacter& on_server = match.on_server(anna);
    match.run(11); // protected at first
    StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -20});
    match.run(0.5);
    const StreetEnemy* seen = match.world_on(anna.tree()).enemies.find<StreetEnemy>();
    ASSERT_TRUE(seen);
    match.run(14);
    EXPECT_LT(enemy.position.flat_distance(on_server.position), 2.5f);
    EXPECT_LT(on_server.state.health, 100);
    EXPECT_LT(seen->position.distance(enemy.position), 0.5f);
}

TEST(StreetEnemy, SeldomHopsBeforeDeepWater)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({200, 2, 8}, {0, 1, -10}), WALK_ONLY, "Pond");
    });
    match.add(1000);
    const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -20});
    match.run(3);   // until it is there
    int rising = 0; // steps; before a low wall there are twenty and more
    for (int i = 0; i < 600; ++i) {
        match.run(Tree::STEP);
        rising += enemy.velocity.y > 5;
    }
    EXPECT_LT(rising, 14);
}

TEST(StreetEnemy, IsSeenOnlyWhereItIs)
{
    Match match;
    PlayerCharacter& anna = match.add(1000, 0, {0, 0, 190});
    StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -190});
    match.run(4);
    const StreetEnemy& seen = *match.world_on(anna.tree()).enemies.find<StreetEnemy>();
    EXPECT_FALSE(seen.is_shown) << "too far away to be told where it has gone";
    enemy.position = {0, 0, 50};
    match.run(1.5);
    EXPECT_TRUE(seen.is_shown);
    EXPECT_LT(seen.position.distance(enemy.position), 3);
}

TEST(StreetEnemy, FallsWhenItIsHitInALeapOrOnAnEdge)
{
    for (float leap : {2.0f, 0.0f}) {
        Match match({}, [](GameWorld& world) {
            world.add<StaticBody>(Shape::box({2, 1, 8}, {-1.15f, 0.5f, -5}), WORLD, "Wall");
        });
        PlayerCharacter& anna = match.add(1000, 0, {0, 0, 5});
        StreetEnemy& enemy = add_enemy(match, "enemy", {0, 1 + leap, -5});
        match.run(0.1);
        ASSERT_GT(enemy.position.y, 0.8f);
        enemy.take_damage(10000);
        match.run(2);
        EXPECT_LT(match.world_on(anna.tree()).enemies.find<StreetEnemy>()->position.y, 0.1f) << leap;
    }
}

TEST(StreetEnemy, FindsTheWayOutOfAYard)
{
    Match match({}, [](GameWorld& world) { // open only at the back
        world.add<StaticBody>(Shape::box({20, 4, 0.4f}, {0, 2, -10}), WORLD, "Wall");
        world.add<StaticBody>(Shape::box({0.4f, 4, 16}, {-10, 2, -18}), WORLD, "Wall");
        world.add<StaticBody>(Shape::box({0.4f, 4, 16}, {10, 2, -18}), WORLD, "Wall");
    });
    PlayerCharacter& anna = match.on_server(match.add(1000));
    anna.health.is_invulnerable = true;
    const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -12});
    for (int second = 0; second < 75 && enemy.position.flat_distance(anna.position) > 2.5f; ++second)
        match.run(1);
    EXPECT_LT(enemy.position.flat_distance(anna.position), 2.5f);
}

TEST(StreetEnemy, GetsRoundAHouseFarFromWhomItHunts)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({16, 4, 8}, {0, 2, -90}), WORLD, "House");
    });
    match.add(1000);
    const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -100});
    match.run(60);
    EXPECT_GT(enemy.position.z, -60);
}

TEST(StreetEnemy, StrikesWhomItSeesOnARoof)
{
    Match match({}, [](GameWorld& world) { world.add<StaticBody>(Shape::box({4, 4, 4}, {0, 2, 0}), WORLD, "House"); });
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {0, 4, -1.8f}));
    match.run(11);
    const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -9});
    match.run(6);
    EXPECT_LT(enemy.position.flat_distance(anna.position), 2.5f);
    EXPECT_LT(anna.state.health, 100);
}

TEST(StreetEnemy, DiesByWhoShootsIt)
{
    Match match;
    PlayerCharacter& shooter = match.on_server(match.add(1000));
    StreetEnemy& enemy = add_enemy(match, "yellow_enemy", {0, 0, -60});
    Handle<StreetEnemy> life(enemy);
    const int hits = shooter.state.hit_count;
    enemy.take_damage(20, &shooter);
    enemy.take_damage(20, &shooter);
    EXPECT_TRUE(enemy.is_alive());
    enemy.take_damage(20, &shooter);
    enemy.take_damage(20, &shooter); // counts no more
    EXPECT_FALSE(enemy.is_alive());
    EXPECT_EQ(shooter.state.hit_count, hits + 1);
    match.run(0.5);
    EXPECT_EQ(match.world_on(*match.clients[0]).enemies.find<StreetEnemy>()->is_alive(), false);
    match.run(5);
    EXPECT_FALSE(life);
}

TEST(StreetEnemy, AGuardLeavesWhenItsVictimIsDown)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000));
    match.add(1001, 1, {3, 0, 0});
    match.run(11);
    StreetEnemy& guard = add_enemy(match, "security_guard", {0, 0, -12}, 1000);
    Handle<StreetEnemy> life(guard);
    guard.take_damage(1000, &anna);
    EXPECT_TRUE(guard.is_alive());
    match.run(13); // it takes its time, so that one can flee
    EXPECT_FALSE(anna.is_alive());
    EXPECT_TRUE(match.world().find_player(1001)->is_alive()); // not after others
    match.run(9);
    EXPECT_FALSE(life);
}

TEST(StreetEnemy, RunsFromWhatItFears)
{
    Match match;
    match.add(1000);
    match.server.keep<FearZones>().load(
        {{{"type", "picket_fence"}, {"x", -50}, {"z", -10}, {"x2", 50}, {"z2", -10}, {"angst", true}}});
    match.run(11);
    const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -16});
    match.run(5); // it would have been there
    EXPECT_LT(enemy.position.z, -14);
}

TEST(EnemyWaves, CallNobodyToWhereHeWouldRunAway)
{
    Match match;
    const FearZones& fears = match.server.keep<FearZones>();
    match.server.keep<FearZones>().load(
        {{{"type", "area"}, {"form", "kreis"}, {"x", 26}, {"z", 0}, {"radius", 22}, {"angst", true}}});
    for (int i = 0; i < 20; ++i)
        match.world().part<EnemyWaves>()->server_spawn_enemies("enemy", 1, {}, 26);
    EXPECT_EQ(match.world().count(STREET_ENEMIES), 20);
    for (const StreetEnemy& enemy : match.world().all(STREET_ENEMIES))
        EXPECT_FALSE(fears.reached(enemy.position));
}

// Whoever has set off a second firework can flee into a camp.
TEST(StreetEnemy, EvenGuardsLeaveACampAlone)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000));
    match.run(11);
    pve_zones(match.world()).load({{{"type", "area"}, {"form", "kreis"}, {"radius", 10}, {"sicher", true}}});
    match.run(1);
    const StreetEnemy& guard = add_enemy(match, "security_guard", {0, 0, -5}, 1000);
    match.run(5);
    EXPECT_LT(guard.position.flat_distance(anna.position), 3);
    EXPECT_EQ(anna.state.health, 100);
}

TEST(StreetEnemy, ComesFromAfarAndHaltsBeforeASafePlace)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000));
    match.run(11);
    const StreetEnemy &far = add_enemy(match, "enemy", {0, 0, -600}), &near = add_enemy(match, "enemy", {0, 0, -15});
    match.run(2);
    EXPECT_GT(far.position.z, -596);
    pve_zones(match.world()).load({{{"type", "area"}, {"form", "kreis"}, {"radius", 5}, {"sicher", true}}});
    match.run(1);
    const Vector3 halt = near.position;
    match.run(5);
    EXPECT_LT(near.position.flat_distance(halt), 0.1f);
    EXPECT_EQ(anna.state.health, 100);
}

TEST(StreetEnemy, StrikesNobodyInACamp)
{
    for (bool in_camp : {false, true}) {
        Match match;
        PlayerCharacter& anna = match.on_server(match.add(1000));
        match.run(11);
        if (in_camp)
            pve_zones(match.world()).load({{{"type", "area"}, {"form", "kreis"}, {"radius", 10}, {"sicher", true}}});
        match.run(0.5);
        StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -4});
        enemy.take_damage(1, &anna);
        match.run(5);
        EXPECT_EQ(anna.state.health == 100, in_camp);
    }
}

TEST(StreetEnemy, OfTheBunkerStaysOnItsStorey)
{
    const struct {
        const char* map;
        float height;
        bool comes;
    } CASES[] = {{MapProfile::BUNKER, 0, true}, {MapProfile::BUNKER, 4, false}, {Match::NOWHERE, 4, true}};
    for (const auto& c : CASES) {
        Match match({}, [](GameWorld& world) {
            world.add<StaticBody>(Shape::box({4, 1, 4}, {0, 3.5f, 0}), WORLD, "Upstairs");
        });
        match.add(1000, 0, {0, c.height, 0});
        match.run(11);
        match.server.keep<MapProfile>().current = c.map;
        const StreetEnemy& enemy = add_enemy(match, "enemy", {0, 0, -15});
        match.run(3);
        EXPECT_EQ(enemy.position.z > -14, c.comes) << c.map << " " << c.height;
    }
}

// Else they all hang there after half an hour, and nobody comes any more; at a firework, to which they run, much
// sooner.
TEST(StreetEnemy, GivesUpWhereItIsHeldUpAndNobodyNearSeesIt)
{
    const struct {
        double haste, patience;
        bool is_full = true;
    } CASES[] = {{1, 300}, {3, 100}, {3, 100, false}};
    for (const auto& c : CASES) {
        Match match({}, [](GameWorld& world) {
            for (const auto& [z, layers] : {std::pair{-152.f, WORLD}, {70, WORLD}, {98, WALK_ONLY}})
                for (float side : {-2.f, 2.f}) {
                    world.add<StaticBody>(Shape::box({4, 4, 0.2f}, {0, 2, z + side}), layers, "Wall");
                    world.add<StaticBody>(Shape::box({0.2f, 4, 4}, {side, 2, z}), layers, "Wall");
                }
        });
        if (c.haste > 1)
            match.server.keep<EnemyLures>().find = [&c](Vector3) {
                return EnemyLure{.place = {0, 0, 190}, .holds = false, .factor = c.haste};
            };
        match.world().part<EnemyWaves>()->max_active_enemies = c.is_full ? 2 : 150;
        match.on_server(match.add(1000, 0, {0, 0, 190})).health.is_invulnerable = true;
        match.run(11);
        const Handle<StreetEnemy> far = add_enemy(match, "enemy", {0, 0, -152}),
                                  hidden = add_enemy(match, "enemy", {0, 0, 70}),
                                  seen = add_enemy(match, "enemy", {0, 0, 98});
        match.run(c.patience - 20);
        EXPECT_TRUE(far && hidden) << c.haste;
        match.run(40);
        EXPECT_NE(bool(far), c.is_full) << c.haste;
        EXPECT_NE(bool(hidden), c.is_full) << c.haste;
        EXPECT_TRUE(seen) << c.haste;
    }
}

TEST(EnemyWaves, PutNobodyIntoThings)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({20, 2, 20}, {0, 1, -50}), WALK_ONLY, "Pond");
    });
    for (const auto& [z, is_free] : {std::pair{-50, false}, {-80, true}})
        EXPECT_EQ(match.world().part<EnemyWaves>()->spawn_on_ground({{"t", "enemy"}, {"p", Vector3{0, 0, float(z)}}})
                != nullptr,
            is_free);
}

TEST(EnemyWaves, ComeUntilThereAreEnough)
{
    Match match({}, [](GameWorld& world) { world.ground.area = {-180, -180, 360, 360}; });
    EnemyWaves& waves = *match.world().part<EnemyWaves>();
    waves.initial_enemy_count = 7;
    waves.enemy_spawn_interval = 0.1;
    const auto count = [&match](std::string_view kind) {
        int found = 0;
        for (const StreetEnemy& enemy : match.world().all(STREET_ENEMIES))
            found += enemy.kind.kind == kind;
        return found;
    };
    match.add(1000);
    waves.max_active_enemies = 18;
    waves.max_blue_enemies = 3;
    match.world().part<PlayTime>()->begin();
    match.run(Tree::STEP);
    EXPECT_EQ(count("blue_enemy"), 3);
    EXPECT_EQ(count("enemy"), 7);
    match.run(2);
    EXPECT_EQ(count("enemy"), 15) << "never more than the most";

    match.world().part<PlayTime>()->reset(); // the last bot has gone, and somebody comes
    match.world().part<PlayTime>()->begin();
    match.run(Tree::STEP);
    EXPECT_EQ(count("enemy"), 7);
}
