#include "game/looks/figures/blink.h"
#include "game/looks/figures/char_lying.h"
#include "game/looks/figures/gaze.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

static constexpr double STEP = 0.05;

TEST(Gaze, NoticesSomebodyAfterAMomentAndLooksAwayNowAndThen)
{
    for (int seed = 1; seed <= 20; ++seed) {
        Gaze gaze{Random(std::uint64_t(seed))};
        const ViewAngles target{radians(60), 0};
        double noticed = 0, looked_away = 0, time = 0;
        for (; time < 20; time += STEP) {
            const ViewAngles turn = gaze.advance(STEP, &target);
            if (gaze.is_attentive() && noticed == 0)
                noticed = time + STEP;
            if (gaze.away() > 0 && looked_away == 0)
                looked_away = time;
            if (noticed == 0) {
                EXPECT_EQ(turn.yaw, 0);
            }
        }
        EXPECT_GE(noticed, 0.6 - STEP) << seed;
        EXPECT_LE(noticed, 1.5 + STEP) << seed;
        EXPECT_GE(looked_away, noticed + 6 - 2 * STEP) << seed;
        EXPECT_LE(looked_away, noticed + 16 + 2 * STEP) << seed;
        for (time = 0; time < 1; time += STEP)
            gaze.advance(STEP, nullptr);
        EXPECT_EQ(gaze.advance(STEP, nullptr).yaw, 0) << seed;
    }
}

TEST(Blink, AtMostTwiceInARow)
{
    for (int seed = 1; seed <= 20; ++seed) {
        Blink blink{Random(std::uint64_t(seed))};
        double last = -9, before = -9;
        bool was_shut = false, has_thought = false;
        for (double time = 0; time < 120; time += 0.02) {
            const bool is_shut = blink.advance(0.02) == 1 && blink.thinking() == 0;
            if (is_shut && !was_shut) {
                EXPECT_GT(time - before, 2) << seed;
                before = last;
                last = time;
            }
            was_shut = is_shut;
            has_thought |= blink.thinking() == 1;
        }
        EXPECT_TRUE(has_thought) << seed;
    }
}

TEST(CharLying, SittingWinsOverLying)
{
    auto rig = share<Rig>();
    rig->add("thigh_l", -1, {{0, 1, 0}});
    rig->add("calf_l", 0, {{0, -0.4f, 0}});
    rig->add("foot_l", 1, {{0, -0.4f, 0}});
    Tree tree;
    auto& skeleton = tree.root().add<Skeleton>(rig);
    CharLying lying(skeleton);
    auto knee = [&](double amount, double sit) {
        lying.amount = amount;
        lying.sit = sit;
        tree.advance(0.05);
        return skeleton.pose[1].place; // the left thigh is 0.4 m long
    };
    EXPECT_NEAR(knee(0, 0).y, 0.6f, 0.001f);
    EXPECT_NEAR(knee(1, 0).y, 1 - 0.4f * 0.219f, 0.003f);
    const Vector3 sat = knee(0, 1);
    EXPECT_LT(knee(1, 1).distance(sat), 0.001f);
    EXPECT_GT(sat.z, 0.38f);
}
