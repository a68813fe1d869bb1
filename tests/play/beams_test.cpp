#include "files/ini.h"
#include "game/core/shock_gun.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/combat/beam_server.h"
#include "game/play/combat/shock_server.h"
#include "game/play/player/player_beams.h"
#include "game/play/player/player_forces.h"
#include "game/play/weapons/beam_numbers.h"
#include "game/play/weapons/held_beams.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/shock_rifle.h"
#include "net/remote_calls.h"
#include "play/match.h"

#include <gtest/gtest.h>

TEST(BeamCharge, RestsOnceItIsEmpty)
{
    const BeamGun gun;
    BeamCharge charge;
    double fired = 0, rested = 0;
    for (; charge.drain(0.1, gun); fired += 0.1) {}
    EXPECT_NEAR(fired, 20, 0.2);
    for (; charge.is_locked; rested += 0.1) {
        EXPECT_FALSE(charge.drain(0.1, gun));
        charge.refill(0.1, gun);
    }
    EXPECT_NEAR(rested, 2.5, 0.2);
    EXPECT_TRUE(charge.drain(0.1, gun));
}

// At home, where these guns work, and with one of them in each hand.
struct BeamMatch : Match {
    using Match::Match;
    PlayerCharacter& armed(int id, int team, Vector3 at, ItemKind kind)
    {
        PlayerCharacter& player = add(id, team, at);
        server.keep<MapProfile>().current = player.tree().keep<MapProfile>().current = MapProfile::HOME;
        PlayerCharacter& served = on_server(player);
        served.state.slot_items.assign(SLOT_COUNT, static_cast<int>(kind));
        served.state.protection_left = 0;
        served.state.halo_left = 1000; // no enemy comes near
        run(0.2);
        return player;
    }
    void hold(PlayerCharacter& player, const Action& action, double seconds)
    {
        press(player, action);
        run(seconds);
        press(player, action, false);
        run(0.1);
    }
    StreetEnemy& enemy_at(Vector3 place)
    {
        auto& enemy = static_cast<StreetEnemy&>(world().spawn(world().enemies, {{"t", "enemy"}, {"p", place}}));
        enemy.state.health = enemy.state.max_health = 1000;
        return enemy;
    }
};

TEST(ShockGun, HitsAtOnceAndThriceASecond)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SHOCK_BLACK);
    const StreetEnemy& enemy = match.enemy_at({0, 0, -60});
    match.look_at(shooter, {0, 1, -60});
    match.hold(shooter, SHOOT, 0.9);
    EXPECT_EQ(enemy.state.health, 1000 - 3 * 20);
    PlayerCharacter& foe = match.armed(1001, 1, {20, 0, 0}, ItemKind::SHOCK_TAN);
    SoundLog& heard = foe.tree().keep<SoundLog>();
    heard.is_kept = true;
    match.look_at(shooter, {20, 1, 0});
    match.hold(shooter, SHOOT, 0.1);
    EXPECT_FALSE(match.on_server(foe).is_alive());
    EXPECT_EQ(std::count(heard.played.begin(), heard.played.end(), "shock_beam"), 1) << "the others hear it";

    match.server.keep<MapProfile>().current = MapProfile::ZEITREISE;
    match.look_at(shooter, {0, 1, -60});
    match.hold(shooter, SHOOT, 0.9);
    EXPECT_EQ(enemy.state.health, 1000 - 3 * 20) << "it works at home and in the dungeon only";
}

// People so far away are seen later, and as late after a place got lost.
TEST(ShockGun, HitsWhoRunsAtTheOtherEndOfTheTown)
{
    BeamMatch match({.delay = 0.04, .loss = 0.05});
    PlayerCharacter& shooter = match.armed(1000, 0, {0, 0, 90}, ItemKind::SHOCK_BLACK);
    PlayerCharacter& runner = match.armed(1001, 1, {}, ItemKind::SHOCK_BLACK);
    match.on_server(runner).forces.server_move_to({-30, 0, -90});
    match.look_at(runner, {100, 1.7f, 0});
    match.press(runner, MOVE_FORWARD);
    match.press(runner, SPRINT);
    match.run(6);
    match.look_at(shooter, match.seen_by(shooter, runner).position + UP);
    match.hold(shooter, SHOOT, 0.1);
    EXPECT_FALSE(match.on_server(runner).is_alive());
}

TEST(ShockGun, AMatesBallIsShotWhereOneSeesIt)
{
    constexpr double DELAY = 0.08;
    BeamMatch match({.delay = DELAY});
    PlayerCharacter& shooter = match.armed(1000, 0, {0, 0, 25}, ItemKind::SHOCK_BLACK);
    PlayerCharacter& mate = match.armed(1001, 0, {-20, 0, 0}, ItemKind::SHOCK_BLACK);
    const StreetEnemy& enemy = match.enemy_at({2, 0, -6});
    match.look_at(mate, {100, 1.7f, 0});
    match.hold(mate, ALT_FIRE, ShockGun::BALL_CHARGE_TIME + 0.1); // and 0.1 s more
    match.run(1.9);
    const Vector3 start = mate.hands.muzzle_position();
    match.look_at(shooter, start + mate.view() * float(ShockGun::BALL_SPEED * (2 - 2 * DELAY)));
    match.hold(shooter, SHOOT, 0.1);
    EXPECT_EQ(enemy.state.health, 1000 - ShockGun::NUMBERS[ShockGun::SHOT].damage);
}

TEST(ShockGun, ASlowMachineAsksForTwoBeamsAtOnce)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SHOCK_BLACK);
    match.run(1);
    for (int i = 0; i < 4; ++i)
        shooter.beams.to_server(&PlayerBeams::request_shock_beam, shooter.eye(), shooter.view(), shooter.eye());
    match.run(0.2);
    EXPECT_EQ(match.on_server(shooter).state.shot_serial, 2);
}

TEST(ShockGun, BallsBurstWhereTheyHitAndWhenTheyAreShot)
{
    BeamMatch match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({8, 8, 0.3f}, {0, 4, -30}), WORLD, "Wand");
    });
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SHOCK_TAN);
    const StreetEnemy& near_wall = match.enemy_at({7, 0, -28});
    const StreetEnemy& behind_wall = match.enemy_at({0, 0, -32});
    const StreetEnemy& half_way = match.enemy_at({12, 0, -12});
    match.look_at(shooter, {0, 1.7f, -30});
    match.hold(shooter, ALT_FIRE, 2.3);
    match.run(3);
    EXPECT_EQ(near_wall.state.health, 1000) << "not charged to the end";

    match.hold(shooter, ALT_FIRE, 2.6);
    match.run(3);
    EXPECT_EQ(near_wall.state.health, 1000 - 40);
    EXPECT_EQ(behind_wall.state.health, 1000);
    EXPECT_EQ(half_way.state.health, 1000);

    match.hold(shooter, ALT_FIRE, 2.6);
    match.run(0.9);
    match.hold(shooter, SHOOT, 0.1);
    EXPECT_EQ(half_way.state.health, 1000 - 60) << "a beam through the ball sets it off";
    EXPECT_FALSE(match.on_server(shooter).is_alive()) << "whoever stands too near is hit, too";
}

TEST(Slower, SlowsAndHurtsEachFullSecond)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SLOWER);
    PlayerCharacter& mate = match.armed(1001, 0, {0, 0, -20}, ItemKind::SLOWER);
    StreetEnemy& enemy = match.enemy_at({20, 0, 0});
    match.look_at(shooter, {0, 1, -20});
    match.hold(shooter, SHOOT, 2.4);
    EXPECT_EQ(mate.forces.slow_scale(), 0.25);
    EXPECT_EQ(match.on_server(mate).state.health, 100 - 2 * 5) << "even the own team's";
    match.look_at(shooter, {20, 1, 0});
    match.hold(shooter, SHOOT, 1.2);
    EXPECT_EQ(enemy.state.health, 1000 - 5);
    EXPECT_GT(enemy.slow_left, 1);
    const Record klaus = parse_ini("[npc]\nverwundbar=true\nhp=100").sections;
    QuestNpc& person = match.world().npcs.spawn<QuestNpc>(QuestNpc::spawn_record("klaus", klaus, {-20, 0, 0}, 0));
    match.look_at(shooter, {-20, 1, 0});
    match.hold(shooter, SHOOT, 1.2);
    EXPECT_EQ(person.health(), 100 - 5) << "and people who can be hurt";
    match.look_at(shooter, {0, 1, 50});
    match.hold(shooter, SHOOT, 18);
    EXPECT_TRUE(shooter.hands.beam_guns().charge().is_locked);
    EXPECT_EQ(mate.forces.slow_scale(), 1);
}

// Each of them counts the charge. Else a beam that its owner sees does nothing.
TEST(Slower, TheServerFiresWheneverItsOwnerDoes)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SLOWER);
    const BeamCharge& charge = shooter.hands.beam_guns().charge();
    const auto fires = [&](double seconds) {
        const int before = match.on_server(shooter).state.shot_serial;
        match.hold(shooter, SHOOT, seconds);
        return match.on_server(shooter).state.shot_serial > before;
    };
    while (charge.level > 0.1) {
        ASSERT_TRUE(fires(1.02)) << charge.level;
        match.run(0.17);
    }
    fires(3);
    ASSERT_TRUE(charge.is_locked);
    while (charge.is_locked)
        match.run(0.1);
    EXPECT_TRUE(fires(1)) << "and again as soon as a quarter is back";
}

// Whatever its owner's machine says, and how often.
TEST(Slower, HurtsNoLongerThanItsChargeLasts)
{
    for (const double every : {0.1, 0.27}) {
        BeamMatch match;
        PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::SLOWER);
        const StreetEnemy& enemy = match.enemy_at({0, 0, -10});
        for (double time = 0; time < 120; time += every) {
            const Vector3 eye = shooter.eye(), way = normalized(enemy.middle() - eye);
            shooter.beams.to_server(&PlayerBeams::request_slower_beam, eye, way, eye);
            match.run(every);
        }
        EXPECT_GE(enemy.state.health, 1000 - 5 * (20 + 100 * 2 / 3)) << every; // then it rests a third of the time
    }
}

TEST(Pusher, ShovesAwayWhatItNearlyMisses)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::PUSHER);
    PlayerCharacter& foe = match.armed(1001, 1, {0.7f, 0, -10}, ItemKind::PUSHER);
    match.look_at(shooter, {0, 1.2f, -10});
    match.hold(shooter, SHOOT, 0.15);
    match.run(1);
    EXPECT_NEAR(foe.position.z, -17.5, 1) << "seven metres and a half";
    EXPECT_NEAR(match.on_server(foe).position.z, foe.position.z, 0.2) << "the guard lets it pass";
    EXPECT_EQ(match.on_server(foe).state.health, 100 - 5) << "the first touch hurts at once";
    match.hold(shooter, SHOOT, 1.2);
    EXPECT_LT(foe.position.z, -30) << "held on, it goes on pushing";
}

TEST(Pusher, ShovesAwayWhoRunsWhereOneSeesHim)
{
    BeamMatch match({.delay = 0.1});
    PlayerCharacter& shooter = match.armed(1000, 0, {}, ItemKind::PUSHER);
    PlayerCharacter& runner = match.add(1001, 1, {-12, 0, -10});
    const PlayerCharacter& seen = match.seen_by(shooter, runner);
    runner.rotation.y = -1.57f;
    match.press(runner, MOVE_FORWARD);
    match.run(1);
    match.press(shooter, SHOOT);
    for (int i = 0; i < 120; ++i) {
        match.look_at(shooter, seen.position + Vector3{-0.7f, 1, 0});
        match.run(Tree::STEP);
    }
    EXPECT_LT(runner.position.z, -15);
}

// In the dungeon some blows are critical, and then a pusher throws people twice as far.
TEST(Pusher, ACriticalBlowThrowsFarther)
{
    BeamMatch match;
    PlayerCharacter& shooter = match.on_server(match.armed(1000, 0, {}, ItemKind::PUSHER));
    PlayerCharacter& foe = match.on_server(match.armed(1001, 1, {0, 0, -10}, ItemKind::PUSHER));
    match.server.keep<MapProfile>().current = MapProfile::DUNGEON;
    double longest = 0;
    for (int i = 0; i < 200 && longest < 0.8; ++i) {
        foe.state.health = 100;
        const float way = i % 2 ? 1.f : -1.f; // to and fro
        const Vector3 from = foe.position + Vector3{0, 1, -5 * way};
        match.world().part<BeamServer>()->server_beam(shooter, true, {}, {from, {0, 0, way}, from}, 0.1);
        longest = foe.forces.pushed_until() - match.server.seconds();
        match.run(0.35);
    }
    EXPECT_GT(longest, 0.8);
}
