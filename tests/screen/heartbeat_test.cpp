#include "game/screen/sound/heartbeat.h"

#include "play/match.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(Heartbeat, BeatsOnceThenLoopsThenRests)
{
    HeartRhythm heart;
    int beats = 0;
    const auto pass = [&](double seconds, bool sees_enemy, double speed = 0) {
        for (int i = 0; i < std::lround(seconds * 10); ++i) {
            heart.pass(0.1, sees_enemy, speed);
            beats += heart.beats_once;
        }
    };
    pass(1, false);
    EXPECT_FALSE(heart.loops);
    pass(1.5, true);
    EXPECT_EQ(beats, 1);
    EXPECT_FALSE(heart.loops) << "only after the single beat";
    pass(1.3, true);
    EXPECT_NEAR(heart.level, -14, 0.1);
    pass(0.5, true, 9);
    EXPECT_NEAR(heart.level, -8, 0.1) << "on the way to the loudest";
    pass(2, true, 9);
    EXPECT_NEAR(heart.level, -3, 0.1);
    pass(25, false, 3);
    EXPECT_NEAR(heart.level, -8, 0.1) << "goes on without sight";
    pass(1, true);
    EXPECT_EQ(beats, 1);
    pass(32.5, false);
    EXPECT_FALSE(heart.loops);
    pass(0.1, true);
    EXPECT_EQ(beats, 2);
}

TEST(Heartbeat, WhomItSees)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({4, 4, 0.4f}, {20, 2, -10}), WORLD, "Wall");
    });
    PlayerCharacter& own = match.add(1000);
    match.add(1001, 0, {3, 0, -20}); // a friend
    match.add(1002, 1, {0, 0, -30});
    match.add(1003, 1, {40, 0, -20}); // behind the wall
    Heartbeat& heart = own.tree().scene()->add<Heartbeat>();
    heart.run_frames(true); // nothing is heard here, but it looks
    const struct {
        const char* what;
        Vector3 point;
        bool sees;
    } CASES[] = {
        {"an enemy ahead", {0, 1, -30}, true},
        {"at the edge of the view", {-25, 1, -30}, true},
        {"a friend, the enemy is behind", {3, 1, 20}, false},
        {"to the side", {30, 1, 5}, false},
        {"again ahead", {0, 1, -30}, true},
    };
    for (const auto& c : CASES) {
        match.look_at(own, c.point);
        match.run(0.3);
        EXPECT_EQ(heart.is_seeing(), c.sees) << c.what;
    }
    match.world().find_player(1002)->remove(); // the other one stands behind the wall
    match.look_at(own, {40, 1, -20});
    match.run(0.5);
    EXPECT_FALSE(heart.is_seeing());
}
