#include "play/match.h"

#include "game/core/sound/sound.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/sliding_door.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/damage.h"
#include "game/play/items/item_type.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_requests.h"
#include "game/play/player/player_supplies.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/held_bb_guns.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

static constexpr SimulatedLine::Quality BAD{.delay = 0.1, .jitter = 0.03, .loss = 0.03};

TEST(BadLine, OthersMoveEvenly)
{
    Match match(BAD);
    PlayerCharacter& runner = match.add(1000, 0, {0, 0, 60});
    PlayerCharacter& viewer = match.add(1001, 1);
    match.press(runner, MOVE_FORWARD);
    match.press(runner, SPRINT);
    match.run(2);
    PlayerCharacter& seen = match.seen_by(viewer, runner);
    double errors = 0, fastest = 0, lag = 0;
    constexpr int FRAMES = 400;
    for (int i = 0; i < FRAMES; ++i) {
        const Vector3 before = seen.position;
        match.run(Tree::STEP);
        const double speed = seen.position.distance(before) / Tree::STEP;
        errors += (speed - 10.5) * (speed - 10.5);
        fastest = std::max(fastest, speed);
        lag = std::max<double>(lag, runner.position.distance(seen.position) / 10.5);
    }
    EXPECT_LT(std::sqrt(errors / FRAMES), 0.8);
    EXPECT_LT(fastest, 12) << "it leaps";
    EXPECT_LT(lag, 0.4);
}

TEST(BadLine, OthersDronesFlyEvenly)
{
    Match match(BAD);
    PlayerCharacter& pilot = match.add(1000, 0, {0, 0, 60});
    const PlayerCharacter& viewer = match.add(1001, 1);
    match.on_server(pilot).supplies.give_drone();
    match.run(0.5);
    pilot.hands.select_slot(4);
    match.press(pilot, MOVE_FORWARD);
    match.run(2);
    const Drone& seen = *match.seen_by(viewer, pilot).drone;
    double errors = 0;
    constexpr int FRAMES = 300;
    for (int i = 0; i < FRAMES; ++i) {
        const Vector3 before = seen.position;
        match.run(Tree::STEP);
        const double speed = seen.position.distance(before) / Tree::STEP;
        errors += (speed - Drone::SPEED) * (speed - Drone::SPEED);
    }
    EXPECT_LT(std::sqrt(errors / FRAMES), 0.1 * Drone::SPEED);
}

TEST(BadLine, WhoHasJustComeIsSeenWhereHeIs)
{
    Match match({.delay = 0.05, .jitter = 0.01});
    PlayerCharacter& runner = match.add(1000, 0, {0, 0, 60});
    PlayerCharacter& viewer = match.add(1001, 1);
    const PlayerCharacter& seen = match.seen_by(viewer, runner);
    match.press(runner, MOVE_FORWARD);
    for (const float x : {0.f, 40.f, -40.f, 80.f}) {
        match.on_server(runner).forces.server_move_to({x, 0, 60}); // as when he respawns
        match.run(1 + x / 100);
        EXPECT_LT(runner.position.distance(seen.position), 4 * 0.3) << x;
    }
}

// Where a pellet meets somebody who runs on: it flies some time.
static Vector3 ahead_of(const PlayerCharacter& shooter, Vector3 before, Vector3 now)
{
    return now + (now - before) * float(now.distance(shooter.position) / BB_SPEED / Tree::STEP);
}

TEST(BadLine, WhoeverIsAimedAtIsHit)
{
    Match match(BAD);
    PlayerCharacter& runner = match.add(1000, 0, {-20, 0, -25});
    PlayerCharacter& shooter = match.add(1001, 1);
    PlayerCharacter& seen = match.seen_by(shooter, runner);
    PlayerStateRecord& state = match.on_server(runner).state;
    match.run(11); // until nobody is protected any more
    match.press(runner, MOVE_FORWARD);
    match.press(runner, SPRINT);
    int shots = 0, hits = 0;
    Vector3 before = seen.position;
    for (int i = 0; i < 900; ++i) {
        if (std::fabs(runner.position.x) > 18)
            runner.rotation.y = runner.position.x < 0 ? -1.57f : 1.57f;
        match.look_at(shooter, ahead_of(shooter, std::exchange(before, seen.position), seen.position) + UP * 1.1f);
        const bool fires = i > 120 && i % 30 == 0;
        shots += fires;
        match.press(shooter, SHOOT, fires);
        match.run(Tree::STEP);
        if (state.state == LifeState::DOWN) {
            ++hits;
            state = {.protection_left = 0};
        }
    }
    EXPECT_GE(hits, shots * 0.85) << "of " << shots;
}

TEST(BadLine, RunningEnemiesMoveEvenlyAndAreHit)
{
    Match match(BAD);
    PlayerCharacter& shooter = match.add(1000);
    StreetEnemy& enemy
        = match.world().spawn<StreetEnemy>(match.world().enemies, {{"t", "enemy"}, {"p", Vector3{-9, 0, -30}}});
    enemy.state.health = enemy.state.max_health = 10000;
    match.run(1);
    const StreetEnemy& seen = *match.world_on(shooter.tree()).enemies.find<StreetEnemy>();
    int shots = 0;
    double fastest = 0;
    Vector3 before = seen.position;
    for (int i = 0; i < 360; ++i) {
        if (i % 180 == 0)
            enemy.push({i ? -1.f : 1.f, 0, 0}, 6, 3);
        match.look_at(shooter, ahead_of(shooter, std::exchange(before, seen.position), seen.position) + UP * 1.3f);
        const bool fires = i % 30 == 20;
        shots += fires;
        match.press(shooter, SHOOT, fires);
        match.run(Tree::STEP);
        fastest = std::max<double>(fastest, seen.position.distance(before) / Tree::STEP);
    }
    match.run(0.5);
    EXPECT_GE((10000 - enemy.state.health) / SHOT_DAMAGE, shots * 0.75) << "of " << shots;
    EXPECT_LT(fastest, 9) << "it leaps";
}

// Round corners, up steps, under beams, through narrow gaps, shooting and reloading all the time.
TEST(BadLine, HonestPlayersNeverMeetTheGuard)
{
    std::mt19937 random(5);
    Match match(BAD, [](GameWorld& world) {
        std::mt19937 places(9);
        auto any = [&](float low, float high) { return std::uniform_real_distribution<float>(low, high)(places); };
        for (int i = 0; i < 60; ++i) {
            const Vector3 size{any(0.2f, 4), i % 4 ? any(1, 4) : any(0.1f, 0.3f), any(0.2f, 4)};
            world.add<StaticBody>(Shape::box(size, {any(-18, 18), size.y / 2, any(-18, 18)}), WORLD, "Kiste");
        }
        for (int i = 0; i < 6; ++i)
            world.add<StaticBody>(Shape::box({3, 0.2f, 2}, {any(-15, 15), 1.35f, any(-15, 15)}), WORLD, "Balken");
    });
    std::vector<PlayerCharacter*> players;
    for (int i = 0; i < 6; ++i)
        players.push_back(&match.add(1000 + i, 0, {-20.f + 2 * i, 0, 21}));
    std::vector<int> fired(players.size()), rounds(players.size(), 30);
    for (int i = 0; i < 60 * 60; ++i) {
        for (PlayerCharacter* player : players) {
            if (random() % 40 == 0)
                player->turn(static_cast<float>(random() % 628) / 100 - 3.14f, 0);
            if (random() % 50 == 0)
                match.press(*player, MOVE_FORWARD, random() % 5);
            if (random() % 80 == 0)
                match.press(*player, SPRINT, random() % 2);
            if (random() % 60 == 0)
                match.press(*player, CROUCH, random() % 3 == 0);
            if (random() % 90 == 0)
                match.press(*player, JUMP, random() % 2);
            if (random() % 60 == 0)
                match.press(*player, SHOOT, random() % 2);
            if (player->position.flat().length() > 24)
                player->rotation.y = yaw_of(-player->position);
        }
        match.run(Tree::STEP);
        for (std::size_t p = 0; p < players.size(); ++p) {
            const int left = players[p]->hands.guns().rifle().rounds;
            fired[p] += std::max(rounds[p] - left, 0);
            rounds[p] = left;
        }
    }
    for (PlayerCharacter* player : players) {
        match.press(*player, SHOOT, false);
        match.press(*player, MOVE_FORWARD, false);
    }
    match.run(2);
    for (std::size_t p = 0; p < players.size(); ++p) {
        PlayerCharacter* player = players[p];
        PlayerCharacter& there = match.on_server(*player);
        EXPECT_EQ(there.guard->strikes(), 0);
        EXPECT_EQ(there.state.shot_serial, fired[p]) << "a shot got lost";
        EXPECT_LT(there.position.distance(player->position), 0.01f);
    }
}

// The server's leaf is ahead of the walker's, and from one side it comes towards him.
TEST(BadLine, ThroughADoorWithoutStopping)
{
    for (const float side : {-1.f, 1.f}) {
        Match match({.delay = 0.08}, [](GameWorld& world) {
            for (const float x : {-2.5f, 2.5f})
                world.add<StaticBody>(Shape::box({4, 3, 0.2f}, {x, 1.5f, 0}), WORLD, "Wand");
            world.add<HouseDoor>("Tuer", Vector2{1, 2.1}, 1, HouseDoor::Look{}).position = {-0.5f, 0, 0};
        });
        PlayerCharacter& walker = match.add(1000, 0, {0, 0, 1.6f * side});
        match.run(1.5);
        match.look_at(walker, {0, 1.6f, 0});
        match.press(walker, INTERACT);
        match.press(walker, MOVE_FORWARD);
        float farthest = 0; // in one step
        for (int i = 0; i < 60; ++i) {
            const Vector3 before = walker.position;
            match.run(Tree::STEP);
            farthest = std::max(farthest, walker.position.distance(before));
        }
        EXPECT_LT(walker.position.z * side, -1);
        EXPECT_LT(farthest, 0.1f) << "shoved or thrown back";
        EXPECT_EQ(match.on_server(walker).guard->strikes(), 0);
    }
}

// His own door opens while the server doesn't hear of him.
TEST(BadLine, ThroughASlidingDoorAtARun)
{
    Match match({}, [](GameWorld& world) {
        for (const float x : {-11.f, 11.f})
            world.add<StaticBody>(Shape::box({20, 3, 0.3f}, {x, 1.5f, 0}), WORLD, "Wand");
        world.add<SlidingDoor>("Tuer", Vector2{2, 2.4}, 1, SlidingDoor::Look{}).position = {-1, 0, 0};
    });
    PlayerCharacter& runner = match.add(1000, 0, {0.6f, 0, 6});
    match.run(3.5);
    match.press(runner, SPRINT);
    match.press(runner, MOVE_FORWARD);
    match.run(0.2);
    for (double stall = 1; stall > 0; stall -= Tree::STEP) {
        match.line.quality.delay = 0.03 + stall;
        match.run(Tree::STEP);
    }
    match.run(0.5);
    EXPECT_LT(runner.position.z, -3);
    EXPECT_EQ(match.on_server(runner).guard->strikes(), 0);
}

TEST(BadLine, WhoStandsOnAnEdgeDoesntFly)
{
    Match match(BAD, [](GameWorld& world) { world.add<StaticBody>(Shape::box({4, 8, 4}, {0, 4, 0}), WORLD, "Dach"); });
    PlayerCharacter& player = match.add(1000, 0, {2.15f, 8, 1}); // a foot's width beyond it
    match.press(player, MOVE_FORWARD);
    match.run(0.3);
    match.press(player, MOVE_FORWARD, false);
    match.run(18); // whoever rests is rarely heard
    EXPECT_GT(player.position.y, 7.9f);
    EXPECT_EQ(match.on_server(player).guard->strikes(), 0);
}

// The server's machine is busy, or the line brings nothing for a while and then all at once.
TEST(BadLine, WhatAStallHeldBackIsNoSpeeding)
{
    for (const bool by_server : {true, false}) {
        Match match;
        PlayerCharacter& runner = match.add(1000, 0, {0, 0, 190});
        match.press(runner, SPRINT);
        for (int i = 0; i < 40; ++i) {
            match.press(runner, MOVE_FORWARD, i % 4); // stalls find him standing, too
            match.run(i % 3 * 0.2);
            if (std::fabs(runner.position.z) > 150)
                runner.rotation.y = runner.position.z > 0 ? 0 : 3.14f;
            const double stall = i % 10 == 9 ? 3 : 0.1 * (1 + i % 9);
            for (double past = 0; past < stall; past += Tree::STEP) {
                match.line.quality.delay = by_server ? 0.03 : stall - past + 0.1 * past / stall;
                match.line.advance(Tree::STEP);
                match.clients[0]->advance(Tree::STEP);
                if (!by_server)
                    match.server.advance(Tree::STEP);
            }
            match.line.quality.delay = 0.03;
            if (by_server)
                match.server.advance(stall);
        }
        match.press(runner, MOVE_FORWARD, false);
        match.run(1);
        EXPECT_EQ(match.on_server(runner).guard->strikes(), 0) << by_server;
        EXPECT_LT(match.on_server(runner).position.distance(runner.position), 0.01f);
    }
}

TEST(BadLine, AHangInAFightDoesntEndWithABang)
{
    Match match;
    Tree& listener = match.add(1000).tree();
    for (int i = 1; i <= 4; ++i)
        match.press(match.add(1000 + i, 0, {static_cast<float>(i), 0, -5}), SHOOT);
    SoundLog& heard = listener.keep<SoundLog>();
    heard.is_kept = true;
    for (double past = 0; past < 2; past += Tree::STEP) {
        match.line.advance(Tree::STEP);
        match.server.advance(Tree::STEP);
        for (Owned<Tree>& client : match.clients)
            if (client.get() != &listener)
                client->advance(Tree::STEP);
    }
    listener.advance(2);
    EXPECT_GT(heard.played.size(), 2u);
    EXPECT_LT(heard.played.size(), 15u);
}

TEST(BadLine, WhoHangsWhenHeComesBackIsNoSuspect)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    PlayerCharacter& served = match.on_server(player);
    served.supplies.give_drone();
    match.run(0.5);
    player.hands.select_slot(4);
    match.press(player, MOVE_FORWARD);
    match.run(3);
    int suspicions = 0;
    match.server.keep<PlayerEvents>().happened.connect(
        match.world(), [&](const PlayerEvent& event) { suspicions += event.name == std::string("cheat"); });
    served.recall_drone();
    served.forces.server_move_to({60, 0, 0});
    for (double past = 0; past < 12; past += Tree::STEP) {
        match.line.advance(Tree::STEP);
        match.server.advance(Tree::STEP);
    }
    match.run(10);
    EXPECT_EQ(suspicions, 0);
    EXPECT_FALSE(served.motion.drone_deployed);
    EXPECT_NEAR(served.position.x, 60, 0.1);
}

TEST(BadLine, NoDroneIsCalledBackForALateMessage)
{
    Match match(BAD, [](GameWorld& world) {
        for (int i = 0; i < 30; ++i) // fences, which drones fly through
            world.add<StaticBody>(Shape::box({1, 3, 20}, {-60.f + 4 * i, 1.5f, 0}), WALK_ONLY, "Zaun");
        for (int i = 0; i < 12; ++i) // houses to fly into and along
            world.add<StaticBody>(
                Shape::box({8, 12, 8}, {-60.f + 25 * (i % 4), 6, -60.f + 30 * (i / 4)}), WORLD, "Haus");
    });
    PlayerCharacter& owner = match.add(1000);
    PlayerCharacter& served = match.on_server(owner);
    served.supplies.give_drone();
    match.run(0.5);
    owner.hands.select_slot(4);
    Match::press(owner, SPRINT);
    std::mt19937 random(3);
    for (int i = 0; i < 100; ++i) {
        const Action& way
            = *std::array{&MOVE_FORWARD, &MOVE_LEFT, &MOVE_RIGHT, &MOVE_BACK, &JUMP, &CROUCH}[random() % 6];
        Match::press(owner, way);
        match.run(1);
        Match::press(owner, way, false);
        owner.drone->look({0.7, 0});
        ASSERT_TRUE(served.is_drone_active() && !served.state.drone_recall) << i;
    }
}

// Machines that heed no correction and say where they want to be.
TEST(Guard, WhoDisobeysGetsNowhere)
{
    const struct {
        const char* what;
        Vector3 from, to;
        double speed, seconds;
        void (*prepare)(PlayerCharacter& there);
        float farthest; // from where he began
    } CASES[] = {
        {"through a wall", {0, 0, 3}, {0, 0, -20}, 4, 8, nullptr, 3},
        {"through a shut door", {20, 0, 3}, {20, 0, -20}, 4, 8, nullptr, 3},
        {"up into the air", {0, 0, 3}, {0, 25, 3}, 5, 10, nullptr, 20},
        {"faster than anybody runs", {-150, 0, 50}, {150, 0, 50}, 14, 15, nullptr, 10.5f * 15 + 25},
        {"while he is down", {0, 0, 20}, {40, 0, 20}, 4, 10,
            [](PlayerCharacter& there) {
                there.state.protection_left = 0;
                damage_player(there, {.amount = 1000, .forced = true});
            },
            9},
        {"slowed", {0, 0, 20}, {100, 0, 20}, 10, 8, [](PlayerCharacter& there) { there.forces.server_slow(8); }, 40},
    };
    for (const auto& c : CASES) {
        Match match({}, [](GameWorld& world) {
            for (const float x : {-90.5f, 130.5f})
                world.add<StaticBody>(Shape::box({220, 4, 0.1f}, {x, 2, 0}), WORLD, "Wand");
            world.add<HouseDoor>("Tuer", Vector2{1, 2.1}, 1, HouseDoor::Look{}).position = {19.5f, 0, 0};
        });
        PlayerCharacter& cheat = match.add(1000, 0, c.from);
        PlayerCharacter& there = match.on_server(cheat);
        match.run(2);
        if (c.prepare)
            c.prepare(there);
        Vector3 wanted = c.from;
        float farthest = 0;
        for (double past = 0; past < c.seconds && !match.server.network().peers().empty(); past += Tree::STEP) {
            const Vector3 way = c.to - wanted;
            wanted += normalized(way) * std::min<float>(way.length(), c.speed * Tree::STEP);
            cheat.position = wanted;
            cheat.velocity = {};
            match.run(Tree::STEP);
            if (match.world().find_player(1000))
                farthest = std::max(farthest, there.position.distance(c.from));
        }
        EXPECT_LE(farthest, c.farthest) << c.what;
    }
}

TEST(Guard, NobodyFiresAllGunsAtOnce)
{
    Match match;
    PlayerCharacter& cheat = match.add(1000);
    match.run(2);
    for (int i = 0; i < 150; ++i) {
        for (const bool is_pistol : {false, true})
            cheat.requests.to_server(&PlayerRequests::request_fire, cheat.eye(), cheat.view(), 0, is_pistol);
        cheat.requests.to_server(&PlayerRequests::request_sling, cheat.eye(), cheat.view(), i);
        match.run(Tree::STEP);
    }
    EXPECT_LE(match.on_server(cheat).state.shot_serial, 40) << "as many as from the rifle alone";
}

TEST(Guard, NobodyRunsUnderACloak)
{
    Match match;
    PlayerCharacter& cheat = match.add(1000, 0, {0, 0, 50}, {{"realm", true}});
    PlayerCharacter& there = match.on_server(cheat);
    match.run(2);
    ASSERT_TRUE(there.powers.server_cloak_start({}));
    for (int i = 0; i < 240; ++i) { // its machine doesn't say that it runs
        cheat.position.z -= 10 * Tree::STEP;
        match.run(Tree::STEP);
    }
    EXPECT_FALSE(there.state.cloaked);
}

TEST(Guard, CheatsAreCaught)
{
    Match match;
    PlayerCharacter& cheat = match.add(1000);
    PlayerCharacter& there = match.on_server(cheat);
    match.run(2);
    cheat.position = {20, 0, 0};
    match.run(0.5);
    EXPECT_NEAR(there.guard->strikes(), 1, 0.1);
    EXPECT_LT(there.position.length(), 0.1f) << "put back";
    EXPECT_LT(cheat.position.length(), 0.1f);

    match.run(2); // twice as fast as anybody runs, in steps that are each below the limit
    for (int i = 0; i < 300; ++i) {
        cheat.position.x += 21 * Tree::STEP;
        match.run(Tree::STEP);
    }
    EXPECT_GT(there.guard->strikes(), 1);

    match.run(2);
    for (int i = 0; i < 100; ++i) // a hundred shots in one step
        cheat.requests.to_server(&PlayerRequests::request_fire, cheat.eye(), Vector3{0, 0, -160}, 0, false);
    match.run(1);
    EXPECT_LE(there.state.shot_serial, 8);
    cheat.requests.to_server(&PlayerRequests::request_fire, cheat.eye() + UP * 5, Vector3{0, 0, -160}, 0, false);
    cheat.requests.to_server(&PlayerRequests::request_fire, Vector3{NAN, 0, 0}, Vector3{0, 0, -160}, 0, false);
    match.run(0.5);

    for (int i = 0; i < 20 && !match.server.network().peers().empty(); ++i) {
        cheat.position = {static_cast<float>(20 + i), 0, 0};
        match.run(0.7);
    }
    EXPECT_TRUE(match.server.network().peers().empty()) << "disconnected in the end";
}
