#include "game/figures/char_lying.h"

#include <cmath>

static constexpr float HIP_TOP = 1.35f, KNEE_TOP = 1.75f, HIP_BOTTOM = 1.2f, KNEE_BOTTOM = 1.7f;
static constexpr float IN_SHARE = 0.085f; // of the thighs, inwards

CharLying::CharLying(Skeleton& skeleton) : _skeleton(skeleton)
{
    skeleton.change_pose(Skeleton::LYING, skeleton, [this](double seconds) { _change(seconds); });
}

void CharLying::_aim(const char* bone, const char* child, Vector3 direction, double weight)
{
    Pose& pose = _skeleton.pose;
    const int from = pose.rig().find(bone), to = pose.rig().find(child);
    if (from < 0 || to < 0)
        return;
    const Vector3 now = pose[to].place - pose[from].place;
    const Quaternion turn = Quaternion::between(now, direction);
    pose.set_whole_turn(from, mix(Quaternion{}, turn, float(weight)) * pose[from].turn);
}

void CharLying::_change(double seconds)
{
    if (sit > 0.001) {
        _sit(seconds);
        return;
    }
    if (amount <= 0.001)
        return;
    // Knees drawn up, the lower leg's a little less; a hand under the head.
    const Vector3 left = normalized(Vector3{-IN_SHARE, -std::cos(HIP_TOP), std::sin(HIP_TOP)});
    const Vector3 right = normalized(Vector3{IN_SHARE, -std::cos(HIP_BOTTOM), std::sin(HIP_BOTTOM)});
    _aim("thigh_l", "calf_l", left, amount);
    _aim("thigh_r", "calf_r", right, amount);
    _aim("calf_l", "foot_l", Quaternion::about({1, 0, 0}, KNEE_TOP) * left, amount);
    _aim("calf_r", "foot_r", Quaternion::about({1, 0, 0}, KNEE_BOTTOM) * right, amount);
    _aim("upperarm_r", "lowerarm_r", {0.55f, -0.1f, 0.83f}, amount);
    _aim("lowerarm_r", "hand_r", {0.3f, 0.55f, 0.6f}, amount);
}

void CharLying::_sit(double seconds)
{
    _aim("thigh_l", "calf_l", {0, -sit_down, 1}, sit);
    _aim("thigh_r", "calf_r", {0, -sit_down, 1}, sit);
    _aim("calf_l", "foot_l", {0, -1, -0.08f}, sit);
    _aim("calf_r", "foot_r", {0, -1, -0.08f}, sit);
    _aim("upperarm_l", "lowerarm_l", {0.12f, -0.92f, 0.22f}, sit);
    _aim("upperarm_r", "lowerarm_r", {-0.12f, -0.92f, 0.22f}, sit);
    _aim("lowerarm_l", "hand_l", {0, -0.3f, 0.95f}, sit);
    _aim("lowerarm_r", "hand_r", {0, -0.3f, 0.95f}, sit);
    if (wave <= 0.001)
        return;
    _clock += seconds;
    const float side = wave_left ? 1 : -1, swing = 0.12f + 0.3f * float(std::sin(6 * _clock));
    const char *upper = wave_left ? "upperarm_l" : "upperarm_r", *lower = wave_left ? "lowerarm_l" : "lowerarm_r";
    _aim(upper, lower, {0.8f * side, 0.1f, 0.35f}, wave);
    _aim(lower, wave_left ? "hand_l" : "hand_r", {side * swing, 1, 0.12f}, wave);
}
