#include "models/skeleton.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>

// Shoulder at 1 m, an arm of two times 0.3 m along +x, turned bones on the way.
static Shared<Rig> arm_rig()
{
    auto rig = share<Rig>();
    rig->add("root", -1, {});
    rig->add("upper", 0, {{0, 1, 0}, Quaternion::about({0, 1, 0}, 0.7f)});
    const Quaternion back = Quaternion::about({0, 1, 0}, -0.7f);
    rig->add("lower", 1, {back * Vector3{0.3f, 0, 0}, back});
    rig->add("hand", 2, {{0.3f, 0, 0}});
    return rig;
}

static Shared<Clip> turning_clip(const char* bone, float length, bool loops)
{
    auto clip = share<Clip>();
    clip->name = bone;
    clip->length = length;
    clip->loops = loops;
    clip->tracks.push_back({.bone = bone,
        .times = {0, length},
        .turns = {{}, Quaternion::about({0, 0, 1}, length)},
        .places = {}}); // a radian a second
    return clip;
}

TEST(Pose, AnArmReachesItsTargetWithTheElbowOnTheWantedSide)
{
    const struct {
        const char* what;
        Vector3 target, bend, hand;
    } CASES[] = {
        {"near", {0.2f, 1.3f, 0.1f}, {0, -1, 0}, {0.2f, 1.3f, 0.1f}},
        {"behind", {-0.3f, 0.9f, -0.2f}, {1, 0, 0}, {-0.3f, 0.9f, -0.2f}},
        {"out of reach", {0, 3, 0}, {0, 0, 1}, {0, 1 + 0.6f * 0.999f, 0}},
        {"bent along the way", {0.3f, 1, 0}, {1, 0, 0}, {0.3f, 1, 0}},
    };
    for (const auto& c : CASES) {
        Pose pose{arm_rig()};
        const Limb arm = Limb::of(pose.rig(), "upper", "lower", "hand");
        arm.reach(pose, c.target, c.bend);
        EXPECT_LT(pose[3].place.distance(c.hand), 0.001f) << c.what;
        const Vector3 elbow = pose[2].place - mix(pose[1].place, pose[3].place, 0.5f);
        EXPECT_GT(dot(elbow, c.bend), -0.001f) << c.what;
    }
}

TEST(ClipPlayer, LoopsBothWaysAndFadesFromOneClipToTheNext)
{
    Pose pose{arm_rig()};
    ClipPlayer player;
    auto roll = [&pose](int bone) { return 2 * std::asin(pose.local(bone).turn.z); };
    player.play(turning_clip("hand", 1, true), 0.2);
    player.speed = -0.5f;
    player.advance(0.5); // 0.25 s back from the start: 0.75
    player.apply(pose);
    EXPECT_NEAR(roll(3), 0.75, 0.001);

    player.speed = 0;
    player.play(turning_clip("lower", 1, false), 0.2);
    player.seek(0.4);
    player.advance(0.1); // half faded in
    pose.reset();
    const float at_rest = pose.local(2).turn.y;
    player.apply(pose);
    EXPECT_NEAR(roll(3), 0.75, 0.001); // no part of the new clip, so it stays where the old one holds it
    EXPECT_LT(std::fabs(pose.local(2).turn.y), std::fabs(at_rest));
    player.advance(2);
    EXPECT_TRUE(player.has_ended());
    pose.reset();
    player.apply(pose);
    EXPECT_NEAR(roll(2), 1, 0.001);
    EXPECT_NEAR(roll(3), 0, 0.001); // the old one is gone
}

TEST(Skeleton, ChangesComeInTheirOrderOnAFreshPoseAndHoldersFollow)
{
    Tree tree;
    auto& skeleton = tree.root().add<Skeleton>(arm_rig());
    auto& holder = skeleton.add<BoneHolder>("Hand", 3);
    skeleton.clips.play(turning_clip("root", 1, true), 0);
    skeleton.clips.speed = 0;
    std::string order;
    skeleton.change_pose(Skeleton::GAZE, skeleton, [&](double) {
        order += "gaze ";
        skeleton.pose.turn(1, Quaternion::about({0, 1, 0}, 0.1f));
    });
    skeleton.change_pose(Skeleton::SIZE, skeleton, [&](double) {
        order += "size ";
        skeleton.pose.set_size(1, 2);
    });
    for (int i = 0; i < 3; ++i)
        tree.advance(0.1);
    EXPECT_TRUE(order.starts_with("size gaze size gaze ")) << order;
    const Vector3 hand{1.2f * std::cos(0.1f), 1, -1.2f * std::sin(0.1f)}; // twice as long, turned once and not thrice
    EXPECT_LT(holder.world_position().distance(hand), 0.001f);
}

// Else whoever appears stands there with spread arms for a moment.
TEST(Skeleton, IsPosedInTheFrameInWhichItComes)
{
    struct Builder : Node {
        void frame(double) override
        {
            if (skeleton)
                return;
            skeleton = &add<Skeleton>(arm_rig());
            skeleton->change_pose(Skeleton::SIZE, *skeleton, [this](double) { ++changes; });
        }
        Skeleton* skeleton = nullptr;
        int changes = 0;
    };
    Tree tree;
    const Builder& builder = tree.root().add<Builder>();
    for (int frame = 1; frame <= 2; ++frame) {
        tree.advance(0.1);
        EXPECT_EQ(builder.changes, frame);
    }
}
