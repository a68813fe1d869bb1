#include "game/play/combat/damage.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/items/using_items.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_requests.h"
#include "game/play/player/player_supplies.h"
#include "game/play/player/usable.h"
#include "game/play/weapons/cluster_mine.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/held_bb_guns.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/sling_flight.h"
#include "game/play/weapons/smoke_grenade.h"
#include "game/play/weapons/socks_barrier.h"
#include "net/remote_calls.h"
#include "play/match.h"
#include "render/camera.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(SmokeCloud, GrowsHidesAndThinsOut)
{
    const SmokeCloud cloud;
    const struct {
        double age, radius;
        Vector3 to; // seen from 40 m before the canister
        bool is_hidden;
    } CASES[] = {
        {-1, 0, {0, 0, 40}, false}, // still flying
        {0, 1.5, {0, 0, 40}, true}, {5, 9.375, {0, 0, 40}, true}, {10, 12, {0, 0, 40}, true},
        {10, 12, {10, 0, 40}, true}, {10, 12, {10.5f, 0, 40}, false}, // passes by
        {10, 12, {0, 0, -12}, false},                                 // ends before it
        {56.4, 12, {0, 0, 40}, true}, {56.6, 12, {0, 0, 40}, false},  // too thin
    };
    for (const auto& c : CASES) {
        EXPECT_NEAR(cloud.radius(c.age), c.radius, 1e-6) << c.age;
        EXPECT_EQ(cloud.blocks(c.age, {}, {c.to.x, 0, -40}, c.to), c.is_hidden) << c.age << " s, " << c.to.x;
    }
}

TEST(Gear, SmokeHidesFromWhoeverLooksAcross)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    const Vector3 here{-20, 1, -10}, there{20, 1, -10};
    ThrownThings::server_spawn_smoke(match.world(), {0, 1.5f, -10}, {0, 0, 0.1f}, 1000);
    match.run(1);
    EXPECT_FALSE(SmokeGrenade::blocks_sight(player, here, there));
    match.run(3);
    EXPECT_TRUE(SmokeGrenade::blocks_sight(match.world(), here, there));
    EXPECT_TRUE(SmokeGrenade::blocks_sight(player, here, there)) << "others know, too";
}

// Arms reach farther than the body is thick, and walls are thin.
TEST(Gear, NothingIsThrownThroughTheWallBeforeOnesNose)
{
    Match match({}, [](GameWorld& world) {
        for (const float z : {-0.5f, -5.f})
            world.add<StaticBody>(Shape::box({20, 4, 0.2f}, {0, 2, z}), WORLD, "Wand");
    });
    PlayerCharacter& thrower = match.add(1000, 0, {0, 0, 0});
    PlayerCharacter& behind = match.on_server(match.add(1001, 1, {0, 0, -3}));
    behind.state.protection_left = 0;
    thrower.hands.select_slot(1);
    match.run(0.2);
    const int had = match.on_server(thrower).state.grenades;
    match.press(thrower, SHOOT);
    match.run(1.5);
    EXPECT_EQ(match.on_server(thrower).state.grenades, had - 1);
    EXPECT_TRUE(behind.is_alive());
    // A client that says its hand was over there already.
    thrower.requests.to_server(&PlayerRequests::request_throw, 1, Vector3{0, 1.6f, -1}, Vector3{0, 0, -1});
    match.run(1.5);
    EXPECT_EQ(match.on_server(thrower).state.grenades, had - 2);
    EXPECT_TRUE(behind.is_alive());
    for (int i = 0; i < 3; ++i) // or its gun
        thrower.requests.to_server(&PlayerRequests::request_fire, Vector3{0, 1.2f, -1}, Vector3{0, 0, -160}, 0, false);
    match.run(0.5);
    EXPECT_GT(match.on_server(thrower).state.shot_serial, 0);
    EXPECT_TRUE(behind.is_alive());
}

TEST(Gear, HealCircleHealsOnceAndBringsBack)
{
    Match match;
    PlayerCharacter& hurt = match.on_server(match.add(1000, 0, {0, 0, 0}));
    PlayerCharacter& down = match.on_server(match.add(1001, 1, {3, 0, 0}));
    PlayerCharacter& outside = match.on_server(match.add(1002, 1, {12, 0, 0}));
    hurt.state.health = outside.state.health = 40;
    down.state.protection_left = 0;
    damage_player(down, {.amount = 1000, .forced = true});
    ASSERT_FALSE(down.is_alive());
    for (int i = 0; i < 2; ++i) // side by side they heal like one
        ThrownThings::server_spawn_heal_circle(match.world(), {}, 1000, 10, 5, 4);
    match.run(2);
    EXPECT_NEAR(hurt.state.health, 50, 1);
    EXPECT_NEAR(down.state.health, 5 + 10, 1);
    for (int i = 0; i < 30; ++i)
        match.server.advance(2 * Tree::STEP);
    EXPECT_NEAR(hurt.state.health, 55, 1) << "on a slow machine just as fast";
    match.run(4);
    EXPECT_NEAR(hurt.state.health, 60, 1) << "it is over";
    EXPECT_EQ(outside.state.health, 40);
}

static int mines_in(Match& match)
{
    int count = 0;
    for ([[maybe_unused]] const ClusterMine& mine : match.world().all(MINES_LAID))
        ++count;
    return count;
}

TEST(Gear, MinesSpareTheirOwnAndWhoStandsBehindAWall)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({6, 4, 0.3f}, {0, 2, 12}), WORLD, "Wand");
    });
    PlayerCharacter& owner = match.add(1000);
    PlayerCharacter& foe = match.on_server(match.add(1001, 1, {0, 0, 30}));
    PlayerCharacter& hidden = match.on_server(match.add(1002, 1, {0, 0, 14}));
    match.on_server(owner).state.mines = 2;
    foe.state.protection_left = hidden.state.protection_left = 0;
    match.run(11);
    owner.motion.active_slot = 5;
    match.run(0.2);
    match.press(owner, SHOOT);
    match.run(0.1);
    match.press(owner, SHOOT, false);
    ASSERT_EQ(match.on_server(owner).state.mines, 1);
    match.run(3);
    ASSERT_EQ(mines_in(match), 1) << "nobody is near";
    foe.forces.server_move_to({10, 0, 0});
    match.run(1.5);
    EXPECT_TRUE(foe.is_alive()) << "it warns first";
    match.run(1.5);
    EXPECT_EQ(mines_in(match), 0);
    EXPECT_EQ(foe.state.health, 0);
    EXPECT_EQ(hidden.state.health, 100);
    EXPECT_EQ(match.on_server(owner).state.health, 100);
}

TEST(Gear, MinesAreShotOrTakenBack)
{
    Match match;
    PlayerCharacter& owner = match.add(1000, 1);
    PlayerCharacter& server_side = match.on_server(owner);
    ThrownThings::server_place_mine(match.world(), server_side, {0, 0, -2}, 0);
    ThrownThings::server_place_mine(match.world(), server_side, {0, 0, -8}, 0);
    match.run(1);
    match.look_at(owner, {0, 0.15f, -8});
    match.press(owner, SHOOT);
    match.run(0.5);
    match.press(owner, SHOOT, false);
    match.run(0.5);
    EXPECT_EQ(mines_in(match), 1);
    server_side.state.mines = 1;
    match.run(0.2);
    owner.motion.active_slot = 5;
    match.run(0.1);
    match.press(owner, ALT_FIRE);
    match.run(0.3);
    EXPECT_EQ(mines_in(match), 0);
    EXPECT_EQ(server_side.state.mines, 2);
}

template<int LAYER> // deep water stops only who walks
static void add_wall(GameWorld& world)
{
    world.add<StaticBody>(Shape::box({6, 4, 0.2f}, {0, 2, -0.7f}), LAYER, "Wand");
}

TEST(Gear, NothingIsLaidBehindAWallOrIntoDeepWater)
{
    for (const auto furnish : {add_wall<WORLD>, add_wall<WALK_ONLY>}) {
        Match match({}, furnish);
        PlayerCharacter& owner = match.add(1000);
        match.on_server(owner).state.mines = 1;
        match.run(0.2);
        owner.motion.active_slot = 5;
        match.run(0.1);
        match.press(owner, SHOOT);
        match.run(0.3);
        ASSERT_EQ(mines_in(match), 1);
        EXPECT_GT(match.world().first(MINES_LAID)->position.z, -0.6f);
    }
}

TEST(Gear, SocksKeepOthersOutAndLetGoWhoIsInside)
{
    Match match;
    PlayerCharacter& inside = match.add(1000);
    PlayerCharacter& outside = match.add(1001, 1, {0, 0, 12});
    ThrownThings::server_spawn_socks(match.world(), {0, 0.5f, 0}, {0, -1, 0}, 1000);
    match.run(4);
    match.look_at(outside, {0, 1.7f, 0});
    match.press(outside, MOVE_FORWARD);
    match.look_at(inside, {20, 1.7f, 0});
    match.press(inside, MOVE_FORWARD);
    match.run(5);
    EXPECT_GT(outside.position.distance({}), 5);
    EXPECT_GT(inside.position.distance({}), 8);
    match.look_at(inside, {0, 1.7f, 0});
    match.run(6);
    EXPECT_GT(inside.position.distance({}), 5) << "once outside, he stays outside";

    match.on_server(outside).forces.server_move_to({1, 0, 0}); // his next life begins there
    match.run(5);
    EXPECT_GT(outside.position.distance({}), 8);
}

// Who jumps onto the cloud from a roof stands there, and his server mustn't think that he flies.
TEST(Gear, SocksCarryWhoComesFromAbove)
{
    Match match;
    PlayerCharacter& player = match.add(1000, 0, {0, 0, 20});
    ThrownThings::server_spawn_socks(match.world(), {0, 0.5f, 0}, {0, -1, 0}, 1000);
    match.run(4);
    match.on_server(player).forces.server_move_to({0, 4.5f, 0});
    match.run(15);
    EXPECT_GT(player.position.y, 3);
    EXPECT_EQ(match.on_server(player).guard->strikes(), 0);
}

TEST(Gear, SocksLieInTheRoomWhereTheyWereThrown)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({30, 0.2f, 30}, {0, 2.6f, 0}), WORLD, "Decke");
    });
    for (const float rise : {-1.f, 1.f}) // at the floor and at the ceiling
        ThrownThings::server_spawn_socks(match.world(), {0, 1.5f, 0}, normalized({0, rise, -1}), 1000);
    for (const SocksBarrier& barrier : match.world().all(SOCKS_BARRIERS))
        EXPECT_LT(barrier.position.y, 0.2f);
}

TEST(Gear, NobodyHidesOnABattleground)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {}, {{"realm", true}, {"bg", true}}));
    PlayerCharacter& bert = match.on_server(match.add(1001, 0, {}, {{"realm", true}}));
    EXPECT_FALSE(anna.powers.server_cloak_start({}));
    EXPECT_TRUE(bert.powers.server_cloak_start({}));
}

TEST(Gear, HaloCoversMatesCloseBy)
{
    Match match;
    PlayerCharacter& bearer = match.on_server(match.add(1000, 1));
    const PlayerCharacter& mate = match.on_server(match.add(1001, 1, {9, 0, 0}));
    const PlayerCharacter& far_mate = match.on_server(match.add(1002, 1, {0, 0, 11}));
    const PlayerCharacter& other = match.on_server(match.add(1003, 2, {-2, 0, 0}));
    bearer.state.halo_left = 60;
    match.run(0.1);
    EXPECT_TRUE(bearer.powers.is_under_halo());
    EXPECT_TRUE(mate.powers.is_under_halo());
    EXPECT_FALSE(far_mate.powers.is_under_halo());
    EXPECT_FALSE(other.powers.is_under_halo());
}

TEST(SlingFlight, ComesDownWhereOneAimed)
{
    SlingFlight level({}, {0, 0, -1}, 123456);
    level.aim = {0, 0, -1}; // without the spread
    EXPECT_NEAR(level.position_at(0).length(), 0, 1e-6);
    EXPECT_NEAR(level.range_at(0.848), 28, 0.05);
    EXPECT_NEAR(level.position_at(0.848).y, 0, 0.02);
    EXPECT_NEAR(level.position_at(0.42).y, 0.88, 0.03);
    EXPECT_FALSE(level.is_over(1.07));
    EXPECT_TRUE(level.is_over(1.08));
    float widest = 0;
    for (int seed = 0; seed < 500; ++seed)
        widest = std::max(widest, cross(SlingFlight({}, {1, 0, 0}, seed).aim, {1, 0, 0}).length());
    EXPECT_NEAR(widest, std::sin(radians(2.5)), 0.002);
}

TEST(Gear, SlingStonesHitLikePellets)
{
    Match match;
    PlayerCharacter& shooter = match.add(1000);
    PlayerCharacter& near = match.on_server(match.add(1001, 1, {0, 0, -8}));
    PlayerCharacter& far = match.on_server(match.add(1002, 1, {30, 0, 30}));
    match.run(11);
    match.look_at(shooter, {0, 0.9f, -8});
    const auto sling = [&](int seed) {
        shooter.requests.to_server(&PlayerRequests::request_sling, shooter.eye(), shooter.view(), seed);
    };
    sling(-1);
    sling(1);
    sling(2); // too soon
    match.run(1);
    EXPECT_FALSE(near.is_alive());
    EXPECT_TRUE(far.is_alive());
    EXPECT_EQ(match.on_server(shooter).state.shot_serial, 1);
}

TEST(Rifle, EachShotCountsAfterABrokenReload)
{
    Match match;
    PlayerCharacter& shooter = match.add(1000, 0);
    const auto fire = [&](double seconds) {
        Match::press(shooter, SHOOT);
        match.run(seconds);
        Match::press(shooter, SHOOT, false);
        match.run(0.3);
    };
    fire(1);
    Match::press(shooter, RELOAD);
    match.run(0.1);
    Match::press(shooter, RELOAD, false);
    shooter.hands.select_slot(1);
    match.run(0.1);
    shooter.hands.select_slot(0);
    fire(1.5);
    const int fired = 30 - shooter.hands.guns().rifle().rounds;
    EXPECT_GE(fired, 24);
    EXPECT_EQ(match.on_server(shooter).state.shot_serial, fired);
}

TEST(Rifle, ReloadsWaitForWhoIsDownButNotForAnotherSlot)
{
    Match match;
    PlayerCharacter& shooter = match.add(1000, 0);
    match.on_server(shooter).state.slot_items = std::vector<int>(SLOT_COUNT, static_cast<int>(ItemKind::RIFLE));
    const auto hold = [&](const Action& action, double seconds) {
        Match::press(shooter, action);
        match.run(seconds);
        Match::press(shooter, action, false);
        match.run(0.1);
    };
    hold(SHOOT, 0.5);
    hold(RELOAD, 0.5);
    PlayerHealth& health = match.on_server(shooter).health;
    match.on_server(shooter).state.protection_left = 0;
    health.take_damage(1000, nullptr);
    match.run(3);
    EXPECT_LT(shooter.hands.guns().rifle().rounds, 30);
    health.server_revive_by_circle(5);
    match.run(2);
    EXPECT_EQ(shooter.hands.guns().rifle().rounds, 30);

    hold(SHOOT, 0.5);
    hold(RELOAD, 0.5);
    shooter.hands.select_slot(1);
    match.run(2);
    EXPECT_LT(shooter.hands.guns().rifle().rounds, 30);
}

TEST(Rifle, WaitsForTheSlingOnlyAsLongAsThatWould)
{
    Match match;
    PlayerCharacter& shooter = match.add(1000, 0);
    std::vector<int> bar(SLOT_COUNT, static_cast<int>(ItemKind::RIFLE));
    bar[0] = static_cast<int>(ItemKind::SLING);
    match.on_server(shooter).state.slot_items = bar;
    match.run(0.2);
    const auto shots_after = [&](double pause) {
        const int before = shooter.hands.guns().rifle().rounds;
        shooter.hands.select_slot(0);
        Match::press(shooter, SHOOT);
        match.run(0.1);
        Match::press(shooter, SHOOT, false);
        match.run(pause);
        shooter.hands.select_slot(1);
        Match::press(shooter, SHOOT);
        match.run(0.45);
        Match::press(shooter, SHOOT, false);
        match.run(1);
        return before - shooter.hands.guns().rifle().rounds;
    };
    EXPECT_EQ(shots_after(0), 0);
    EXPECT_GE(shots_after(1), 4);
}

TEST(Drone, SeesNeitherItselfNorWhatIsBehindAWall)
{
    constexpr float WALL = -10;
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({40, 20, 0.1f}, {0, 5, WALL - 0.05f}), WORLD, "Wand");
    });
    Tree& tree = match.join(1000);
    tree.keep<CommandLine>().game = {"--join"};
    tree.has_display = true;
    match.run(0.3);
    match.world().part<Admission>()->let_in(1000);
    match.world().players.spawn({{"t", "player"}, {"id", 1000}, {"name", "Anna"}, {"team", 0}, {"p", Vector3{}}});
    match.run(0.3);
    PlayerCharacter& owner = *match.world_on(tree).find_player(1000);
    match.on_server(owner).supplies.give_drone();
    match.run(0.3);
    owner.hands.select_slot(4);
    match.run(0.1);
    const Camera* lens = owner.drone->find<Camera>();
    const Node3D* model = owner.drone->find<Node3D>("Modell");
    ASSERT_TRUE(lens && model && owner.controls->drone_view);

    owner.drone->toggle_follow();
    for (int i = 0; i < 40; ++i) {
        tree.advance(Tree::STEP / 4); // on a quick screen
        EXPECT_NEAR(lens->world_position().distance(model->world_position()), 0.206, 0.001) << "it looks into itself";
    }
    EXPECT_GT(owner.drone->position.x, 3) << "it did fly";
    owner.drone->toggle_follow();
    tree.advance(2 * Tree::STEP);
    owner.drone->position.z = WALL + 1;
    owner.drone->velocity = {0, 0, -10};
    for (int i = 0; i < 60; ++i)
        owner.drone->move(Tree::STEP);
    EXPECT_GE(lens->world_position().z, WALL + 0.05f - 0.001f);
}

TEST(Drone, FliesFromItsOwnersMachineAndComesHomeWhenShot)
{
    Match match;
    PlayerCharacter& owner = match.add(1000, 0, {0, 0, 0});
    PlayerCharacter& other = match.add(1001, 1, {30, 0, 0});
    PlayerCharacter& served = match.on_server(owner);
    owner.hands.select_slot(4);
    EXPECT_FALSE(owner.motion.drone_deployed); // he has none yet
    served.supplies.give_drone();
    match.run(0.3);
    owner.hands.select_slot(4);
    Match::press(owner, MOVE_FORWARD);
    Match::press(owner, JUMP);
    match.run(2);
    Match::press(owner, MOVE_FORWARD, false);
    Match::press(owner, JUMP, false);
    match.run(0.5);
    EXPECT_NEAR(owner.drone->position.z, -28, 1.5);
    EXPECT_NEAR(owner.drone->position.y, 16, 1.5);
    EXPECT_NEAR(owner.position.z, 0, 0.05); // its pilot stands
    EXPECT_LT(match.seen_by(other, owner).drone->position.distance(owner.drone->position), 0.5);
    EXPECT_TRUE(served.is_drone_active()); // an honest flight

    bool has_opened = false; // the door beside which he stands
    owner.tree().keep<Uses>().offers[Uses::DOOR]
        = [&](const PlayerCharacter&) { return Use{.touch = "TUER", .act = [&] { has_opened = true; }}; };
    Match::press(owner, INTERACT);
    match.run(0.1);
    Match::press(owner, INTERACT, false);
    EXPECT_TRUE(has_opened) << "his eyes are elsewhere, his hands aren't";

    Match::look_at(other, served.drone->position + UP * 0.2f);
    match.run(0.2);
    Match::press(other, SHOOT);
    match.run(0.5);
    EXPECT_TRUE(served.state.drone_recall);
    match.run(3);
    EXPECT_FALSE(served.motion.drone_deployed);
    EXPECT_FALSE(served.state.drone_recall);
    EXPECT_GT(served.state.drone_cooldown, 50);
    EXPECT_FALSE(owner.controls->drone_view);
}
