#include "game/looks/figures/char_lying.h"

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
    if (const int skirt = _skeleton.pose.rig().find("fest_rock"); skirt >= 0) { // it falls over the legs
        _skeleton.pose.turn(skirt, Quaternion::about({1, 0, 0}, -0.9f * float(amount)));
        _skeleton.pose.set_size(skirt, 1 - 0.35f * float(amount));
    }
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

// Flat on its thigh, the fingers towards the knee.
void CharLying::_rest_hand(bool is_left)
{
    constexpr float TOWARDS_KNEE = 0.5f;
    Pose& pose = _skeleton.pose;
    const Rig& rig = pose.rig();
    const int thigh = rig.find(is_left ? "thigh_l" : "thigh_r"), calf = rig.find(is_left ? "calf_l" : "calf_r");
    const Limb arm = is_left ? Limb::of(rig, "upperarm_l", "lowerarm_l", "hand_l")
                             : Limb::of(rig, "upperarm_r", "lowerarm_r", "hand_r");
    if (thigh < 0 || calf < 0 || arm.end < 0)
        return;
    const float side = is_left ? 1 : -1;
    const Vector3 along = normalized(pose[calf].place - pose[thigh].place), up = normalized(UP - along * along.y);
    const Vector3 wrist = mix(pose[thigh].place, pose[calf].place, TOWARDS_KNEE) + up * lap;
    arm.reach(pose, wrist, {0.6f * side, -0.5f, -0.4f}, float(sit));
    const Vector3 fingers = normalized(along - Vector3{0.3f * side, 0, 0} - up * 0.12f);
    const Vector3 palm = normalized(up - fingers * dot(up, fingers)) * -side; // a left palm looks along x, a right back
    pose.set_whole_turn(arm.end, Quaternion::from_axes(palm, fingers, cross(palm, fingers)), float(sit));
}

void CharLying::_sit(double seconds)
{
    if (const int skirt = _skeleton.pose.rig().find("fest_rock");
        skirt >= 0) // what hangs behind is tucked under, not through the seat
        _skeleton.pose.set_size(skirt, 1 - 0.85f * float(sit));
    const Vector3 ahead{0, -float(sit_down), 1};
    _aim("thigh_l", "calf_l", ahead, sit);
    _aim("thigh_r", "calf_r", ahead, sit);
    _aim("calf_l", "foot_l", {0, -1, -0.08f}, sit);
    _aim("calf_r", "foot_r", {0, -1, -0.08f}, sit);
    _rest_hand(true);
    _rest_hand(false);
    if (wave <= 0.001)
        return;
    _clock += seconds;
    const float side = wave_left ? 1 : -1, swing = 0.12f + 0.3f * float(std::sin(6 * _clock));
    const char *upper = wave_left ? "upperarm_l" : "upperarm_r", *lower = wave_left ? "lowerarm_l" : "lowerarm_r";
    _aim(upper, lower, {0.8f * side, 0.1f, 0.35f}, wave);
    _aim(lower, wave_left ? "hand_l" : "hand_r", {side * swing, 1, 0.12f}, wave);
}
