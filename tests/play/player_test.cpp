#include "play/match.h"

#include "audio/audio.h"
#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/core/match_rules.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_requests.h"
#include "net/remote_calls.h"
#include "render/camera.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

// Far ones aren't animated, but whoever aims at them must see that they are out.
TEST(Player, KneelsForThoseFarAwayToo)
{
    Match match;
    Tree& viewer = match.join(1000);
    viewer.keep<CommandLine>().game = {"--join"};
    viewer.has_display = true;
    match.run(0.3);
    match.world().part<Admission>()->let_in(1000);
    match.world_on(viewer).add<Camera>("Auge").make_current();
    PlayerCharacter& served = match.on_server(match.add(1001, 0, {0, 0, -150}));
    match.run(2);
    const Node3D* kneeling = match.world_on(viewer).find_player(1001)->find<Node3D>("Kneeling");
    ASSERT_TRUE(kneeling);
    EXPECT_FALSE(kneeling->is_shown);
    served.state.protection_left = 0;
    damage_player(served, {.amount = 1000, .forced = true});
    match.run(1);
    EXPECT_TRUE(kneeling->is_shown);
}

TEST(Player, IsHeardOnStairsAtTwelvePicturesASecond)
{
    Match match({}, [](GameWorld& world) {
        StaticBody& stairs = world.add<StaticBody>(Shape::box({8, 1, 200}, {0, -0.5f, -100}), WORLD, "Stairs");
        stairs.rotation.x = 0.5f;
    });
    PlayerCharacter& runner = match.add(1000, 0, {0, 0.1f, 4});
    match.prepare = [](Tree& tree) {
        tree.keep<MapProfile>().current = Match::NOWHERE;
        tree.has_display = true;
        Audio::of(tree.root()).record();
    };
    Tree& listener = match.add(1001, 0, {6, 0.1f, 4}).tree();
    const Owned<Tree> slow = std::move(match.clients.back());
    match.clients.pop_back();
    listener.keep<SoundLog>().is_kept = true;
    match.press(runner, MOVE_FORWARD);
    match.press(runner, SPRINT);
    for (int i = 0; i < 50; ++i) {
        match.run(5 * Tree::STEP);
        slow->advance(5 * Tree::STEP);
    }
    EXPECT_GT(runner.position.y, 15);
    EXPECT_GE(std::ranges::count(listener.keep<SoundLog>().played, "footstep"), 8);
}

TEST(Player, ShotDownRevivedAndBackAtTheSpawnPoint)
{
    Match match({.delay = 0.05});
    PlayerCharacter& shooter = match.add(1000, 0, {0, 0, 0});
    PlayerCharacter& victim = match.add(1001, 1, {0, 0, -30});
    PlayerCharacter& mate = match.add(1002, 1, {1, 0, -30});
    PlayerStateRecord& state = match.on_server(victim).state;
    shooter.tree().keep<SoundLog>().is_kept = true;

    match.look_at(shooter, victim.position + UP * 1.2f);
    match.press(shooter, SHOOT);
    match.run(0.4);
    match.press(shooter, SHOOT, false);
    EXPECT_EQ(state.state, LifeState::ALIVE) << "still protected after its arrival";
    match.run(10);
    match.press(shooter, SHOOT);
    match.run(0.05);
    match.press(shooter, SHOOT, false);
    match.run(0.3);
    EXPECT_EQ(state.state, LifeState::DOWN);
    EXPECT_FALSE(victim.is_alive());
    EXPECT_TRUE(std::ranges::count(shooter.tree().keep<SoundLog>().played, "hit_marker"));

    match.press(mate, INTERACT);
    match.run(2.5);
    EXPECT_NEAR(match.seen_by(shooter, victim).state.revive_progress, 2.4, 0.15) << "everybody can watch it";
    match.press(mate, INTERACT, false);
    match.run(0.2);
    match.press(mate, INTERACT);
    match.run(2.8);
    EXPECT_FALSE(victim.is_alive()) << "letting go starts anew";
    match.run(0.5);
    EXPECT_TRUE(victim.is_alive());
    EXPECT_EQ(victim.state.health, 50);
    match.press(mate, INTERACT, false);

    match.run(11);
    match.on_server(victim).health.take_damage(60, nullptr);
    match.run(5);
    match.press(victim, JUMP);
    match.run(0.2);
    match.press(victim, JUMP, false);
    EXPECT_FALSE(victim.is_alive()) << "too early";
    match.run(6);
    match.press(victim, JUMP);
    match.run(0.3);
    EXPECT_TRUE(victim.is_alive());
    EXPECT_EQ(victim.state.health, 100);
}

TEST(Player, IsProtectedForTenSeconds)
{
    Match match;
    const RunningTime& left = match.on_server(match.add(1000)).state.protection_left;
    match.run(9);
    EXPECT_GT(left, 0);
    match.run(1);
    EXPECT_EQ(left, 0);
}

// Everybody who is down asks to stand up again, again and again.
TEST(Player, TheServersRuleSaysHowTheFallenComeBack)
{
    constexpr double PATIENCE = 14;
    const struct {
        DeathMode mode;
        bool has_help;
        double seconds;
        int health;
    } CASES[] = {
        {DeathMode::BOTH, false, 10, 100},
        {DeathMode::BOTH, true, 3, 50},
        {DeathMode::RESPAWN, true, 10, 100},
        {DeathMode::REVIVE, true, 3, 50},
        {DeathMode::REVIVE, false, PATIENCE, 0},
    };
    for (const auto& c : CASES) {
        Match match;
        match.server.keep<MatchRules>().death_mode = c.mode;
        PlayerCharacter& victim = match.add(1000, 1);
        PlayerCharacter& mate = match.add(1001, 1, {1, 0, 0});
        PlayerCharacter& seen = match.on_server(victim);
        seen.state.protection_left = 0;
        seen.health.take_damage(1000, nullptr);
        match.press(mate, INTERACT, c.has_help);
        double passed = 0;
        for (; passed < PATIENCE && !seen.is_alive(); passed += 0.5)
            for (bool down : {true, false}) {
                match.press(victim, JUMP, down);
                match.run(0.25);
            }
        const std::string what = format("mode %d, %s", int(c.mode), c.has_help ? "with help" : "alone");
        EXPECT_NEAR(passed, c.seconds, 1.1) << what;
        EXPECT_EQ(seen.state.health, c.health) << what;
    }
}

TEST(Player, NobodyRunsFasterHigherOrLongerThanAllowed)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    auto covered = [&](double seconds) {
        const Vector3 from = player.position;
        match.run(seconds);
        return player.position.flat_distance(from) / seconds;
    };
    match.press(player, MOVE_FORWARD);
    match.run(0.5);
    EXPECT_NEAR(covered(1), 4, 0.05);
    match.press(player, CROUCH);
    match.run(0.5);
    EXPECT_NEAR(covered(1), 2, 0.05);
    match.press(player, CROUCH, false);
    match.press(player, SPRINT);
    match.run(0.5);
    EXPECT_NEAR(covered(1), 10.5, 0.05);
    match.press(player, MOVE_FORWARD, false);
    match.press(player, MOVE_BACK);
    match.run(0.5);
    EXPECT_NEAR(covered(1), 4, 0.05) << "nobody sprints backwards";
    match.press(player, MOVE_BACK, false);
    match.run(0.2);
    EXPECT_NEAR(covered(0.2), 0, 0.01);

    match.press(player, JUMP);
    float highest = 0;
    for (int i = 0; i < 60; ++i) {
        match.run(Tree::STEP);
        highest = std::max(highest, player.position.y);
    }
    EXPECT_NEAR(highest, 4.6 * 4.6 / 2 / 9.8, 0.05);
    EXPECT_TRUE(player.is_on_floor()) << "a held key jumps once";
}

TEST(Player, EveryJumpIsHeardToEnd)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    SoundLog& sounds = player.tree().keep<SoundLog>();
    match.run(0.5);
    sounds.is_kept = true;
    for (int i = 0; i < 2; ++i) {
        match.press(player, JUMP);
        match.run(1.2);
        match.press(player, JUMP, false);
    }
    EXPECT_EQ(sounds.played, (std::vector<std::string>{"jump", "land", "jump", "land"}));
}

TEST(Player, AStepAheadSwallowsNoJump)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({4, 0.2f, 4}, {0, 0.1f, -2.35f}), WORLD, "Step");
    });
    PlayerCharacter& player = match.add(1000);
    match.press(player, MOVE_FORWARD);
    match.press(player, JUMP);
    float highest = 0;
    for (int i = 0; i < 60; ++i) {
        match.run(Tree::STEP);
        highest = std::max(highest, player.position.y);
    }
    EXPECT_GT(highest, 1);
}

TEST(Player, StairsAndLowCeilings)
{
    Match match({}, [](GameWorld& world) {
        for (int i = 0; i < 12; ++i) // a flight of stairs to the north, 18 cm each
            world.add<StaticBody>(Shape::box({3, 0.18f, 6}, {0, 0.09f + i * 0.18f, -5 - i * 0.28f}), WORLD, "Stair");
        world.add<StaticBody>(Shape::box({3, 0.2f, 3}, {10, 1.4f, -3}), WORLD, "Beam");
    });
    PlayerCharacter& player = match.add(1000);
    match.press(player, MOVE_FORWARD);
    match.run(3);
    EXPECT_GT(player.position.y, 2.1f) << player.position.z;

    PlayerCharacter& other = match.add(1001, 1, {10, 0, 0});
    match.press(other, MOVE_FORWARD);
    match.run(2);
    EXPECT_GT(other.position.z, -1.5f);
    match.press(other, CROUCH);
    match.run(1);
    EXPECT_LT(other.position.z, -2.f);
    match.press(other, CROUCH, false);
    match.run(0.3);
    EXPECT_TRUE(other.motion.crouching) << "no room to get up";
    match.run(2.5);
    EXPECT_FALSE(other.motion.crouching);
    EXPECT_LT(other.position.z, -5.f);
    EXPECT_EQ(match.on_server(other).guard->strikes(), 0);

    PlayerCharacter& back = match.add(1002, 2, {10, 0, -3}); // where he was when he left
    match.press(back, MOVE_FORWARD);
    match.run(2.5);
    EXPECT_FALSE(back.motion.crouching);
    EXPECT_LT(back.position.z, -5.f);
    EXPECT_EQ(match.on_server(back).guard->strikes(), 0);
}

TEST(Player, ATurnedPhoneTurnsTheView)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    player.tree().keep<TouchSettings>().mode = TouchSettings::Mode::ON;
    const struct {
        float around_x, around_y;
        double pitch, yaw;
    } CASES[] = {{0, 0.5f, 0, 0.5}, {-0.2f, 0, -0.2, 0}, {0.02f, -0.02f, 0, 0}}; // the last is a hand at rest
    for (const auto& turn : CASES) {
        SDL_Event event{};
        event.type = SDL_SENSORUPDATE;
        event.sensor.data[0] = turn.around_x;
        event.sensor.data[1] = turn.around_y;
        player.tree().keep<Input>().handle(event);
        const float pitch = player.head.rotation.x, yaw = player.rotation.y;
        match.run(1);
        EXPECT_NEAR(player.head.rotation.x - pitch, turn.pitch, 0.02);
        EXPECT_NEAR(player.rotation.y - yaw, turn.yaw, 0.02);
    }
}

TEST(Player, TouchIsDrawnTowardsFoesOnly)
{
    for (const bool is_foe : {true, false}) {
        Match match;
        PlayerCharacter& player = match.add(1000);
        const PlayerCharacter& other = match.add(1001, is_foe, {0, 0, -30});
        player.tree().keep<TouchSettings>().mode = TouchSettings::Mode::ON;
        match.look_at(player, other.position + UP * 1.11f);
        const Vector3 chest = player.view();
        player.turn(0.04f, -0.03f);
        match.press(player, SHOOT);
        match.run(1);
        EXPECT_NEAR(player.view().distance(chest), is_foe ? 0 : 0.05, 0.002);
    }
}
