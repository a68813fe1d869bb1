#include "game/looks/figures/soldier_animator.h"

#include "base/text.h"
#include "game/core/item_kinds.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static constexpr double WALK_DUTY = 0.56, RUN_DUTY = 0.34; // share of the cycle that a foot stands
static constexpr double RUN_FROM = 4.5, RUN_TO = 8;
static constexpr double MAX_STRIDE = 1.05;
static constexpr double MAX_SPEED = 12, BACKWARDS = -0.4; // of his pace, along his view
static constexpr double THROW_TIME = 0.55;
static constexpr Vector3 EYE_REST{0.038f, 1.64f, -0.094f};
static constexpr double SIGHT_DROP = 0.046 / 0.62; // front sight under rear sight, over the barrel's length
static constexpr float PISTOL_RELIEF = 0.36f;
static constexpr double AIM_TURN = radians(22);

static Quaternion rx(double angle) { return Quaternion::about({1, 0, 0}, float(angle)); }
static Quaternion ry(double angle) { return Quaternion::about({0, 1, 0}, float(angle)); }
static Quaternion rf(double angle) { return Quaternion::about({0, 0, -1}, float(angle)); }

// Where this step is in the walk.
struct SoldierAnimator::Gait {
    double angle, moving, run, duty, stride;
    double twist, lean;
    double fore[2] = {}; // how far ahead each foot is, as a share of the longest stride
};

bool SoldierAnimator::setup(Pose& pose)
{
    const Rig& rig = pose.rig();
    for (const char* name : {"Hips", "Spine", "Chest", "Neck", "Head", "LeftUpperLeg", "RightUpperLeg", "LeftLowerLeg",
             "RightLowerLeg", "LeftFoot", "RightFoot", "LeftUpperArm", "RightUpperArm", "LeftLowerArm", "RightLowerArm",
             "LeftHand", "RightHand"})
        if (rig.find(name) < 0) {
            warn("FigureAnimator: Knochen %s fehlt", name);
            return false;
        }
    pose.reset();
    _hips = rig.find("Hips"), _spine = rig.find("Spine"), _chest = rig.find("Chest");
    _neck = rig.find("Neck"), _head = rig.find("Head");
    for (Side side : {LEFT, RIGHT}) {
        const std::string name = side == LEFT ? "Left" : "Right";
        _leg[side] = Limb::of(rig, name + "UpperLeg", name + "LowerLeg", name + "Foot");
        _arm[side] = Limb::of(rig, name + "UpperArm", name + "LowerArm", name + "Hand");
        _foot[side] = _leg[side].end;
        _hand[side] = _arm[side].end;
    }
    _eye = rig[_head].at_rest.inverse() * EYE_REST;
    return _is_ready = true;
}

// On top of where the turned parent carries the bone; a second turn replaces the first.
void SoldierAnimator::_turn(Pose& pose, int bone, const Quaternion& turn) const
{
    const Rig::Bone& rest = pose.rig()[bone];
    const Quaternion parent = rest.parent < 0 ? Quaternion{} : pose[rest.parent].turn;
    pose.set_whole_turn(bone, turn * parent * rest.rest.turn);
}

void SoldierAnimator::update(Pose& pose, double seconds, const CharacterFigure::Motion& motion)
{
    if (!_is_ready)
        return;
    _time += seconds;
    const double pace = std::min(std::hypot(motion.speed, motion.side_speed), MAX_SPEED); // he steps sideways, too
    _speed = mix(_speed, motion.speed < BACKWARDS * pace ? -pace : pace, clamp(seconds * 8, 0.0, 1.0));
    _crouch = move_toward(_crouch, motion.crouches, 5 * seconds);
    _air = mix(_air, motion.flies, clamp(12 * seconds, 0.0, 1.0));
    _fire_left = std::max(_fire_left - seconds, 0.0);
    const int hold = _fire_left > 0 ? aimed(motion.hold) : motion.hold;
    if (hold != _hold) {
        _last_hold = _hold;
        _hold = hold;
        _hold_share = 0;
    }
    _hold_share = std::min(_hold_share + 5 * seconds, 1.0);
    _aim = mix(_aim, is_aimed(_hold), clamp(9 * seconds, 0.0, 1.0));
    if (_throw >= 0 && (_throw += seconds / THROW_TIME) >= 1)
        _throw = -1;

    const double v = std::fabs(_speed);
    Gait gait;
    gait.run = smooth_step(RUN_FROM, RUN_TO, v) * (1 - _crouch);
    const double cycle = _crouch > 0.5 ? 1 + 0.4 * v : 1.2 + 0.3 * v;
    _phase += _speed * seconds / cycle;
    _phase -= std::floor(_phase);
    gait.angle = TAU * _phase;
    gait.moving = smooth_step(0.15, 1.2, v);
    gait.duty = mix(WALK_DUTY, RUN_DUTY, gait.run);
    gait.stride = std::min(cycle * gait.duty, MAX_STRIDE) * gait.moving;
    gait.lean = radians(4 + 12 * gait.run + 22 * _crouch + 5 * _aim) * (1 - 0.5 * _air);
    double held = mix(_last_hold != HOLD_NONE, _hold != HOLD_NONE, _hold_share);
    if (_throw >= 0)
        held = 1;
    gait.twist = std::sin(gait.angle) * radians(5 + 8 * gait.run) * gait.moving * (1 - 0.7 * held);

    pose.reset();
    _trunk(pose, gait, clamp(motion.look_pitch, -1.25, 1.25));
    _legs(pose, gait);
    _swing_arms(pose, gait);
    if (held > 0.01)
        _hold_arms(pose);
}

void SoldierAnimator::_trunk(Pose& pose, const Gait& gait, double pitch) const
{
    double bob = 0;
    if (gait.moving > 0.01)
        bob = ((-0.018 - 0.02 * gait.run) * (1 - std::fabs(std::sin(gait.angle)))
                  + 0.03 * gait.run * (0.5 - 0.5 * std::cos(2 * gait.angle)))
            * gait.moving;
    const double drop = 0.03 + 0.04 * gait.run + 0.3 * _crouch;
    const Vector3 moved{0, float((bob - drop) * (1 - 0.6 * _air)), float(0.06 * _crouch)};
    pose.set_place(_hips, pose.local(_hips).place + moved);

    // Aiming a rifle turns the chest aside; over neck and head it comes back to straight ahead.
    const bool by_rifle = _hold == HOLD_RIFLE_AIM || (_hold != HOLD_PISTOL_AIM && _last_hold == HOLD_RIFLE_AIM);
    const double turn = -AIM_TURN * _aim * (by_rifle ? 1 : 0.15);
    const double breath = std::sin(1.7 * _time) * (1 - gait.moving), lean = gait.lean, twist = gait.twist;
    const double spine_share = 0.15 * _aim, chest_share = 0.2, neck_share = mix(0.2, 0.15, _aim);
    const double head_share = 1 - spine_share - chest_share - neck_share;
    _turn(pose, _hips,
        ry(0.6 * twist + 0.35 * turn) * rx(-0.35 * lean) * rf(radians(3) * std::sin(gait.angle) * gait.moving));
    _turn(pose, _spine, ry(-0.5 * twist + 0.3 * turn) * rx(-0.4 * lean + radians(0.8) * breath + spine_share * pitch));
    _turn(
        pose, _chest, ry(-0.5 * twist + 0.35 * turn) * rx(-0.35 * lean + radians(1.2) * breath + chest_share * pitch));
    _turn(pose, _neck, ry(-0.4 * turn) * rx(0.45 * lean + neck_share * pitch) * rf(radians(-5) * _aim));
    const Quaternion head = ry(0.9 * twist - 0.6 * turn) * rx(0.4 * lean + 0.25 * lean * _aim + head_share * pitch)
        * rf(radians(-4) * _aim);
    _turn(pose, _head, head);
    if (_aim > 0.01) { // exactly along the line of sight, whatever the bones below do
        const Vector3 forward = pose.turned_from_rest(_head) * Vector3{0, 0, -1};
        const double error = pitch - std::asin(clamp(double(forward.y), -1.0, 1.0));
        _turn(pose, _head, rx(error * _aim) * head);
    }
}

void SoldierAnimator::_legs(Pose& pose, Gait& gait) const
{
    const double toe_lift = radians(28);
    for (Side side : {LEFT, RIGHT}) {
        const bool is_left = side == LEFT;
        double phase = _phase + (is_left ? 0.5 : 0);
        phase -= std::floor(phase);
        double fore = 0, lift = 0, toe = 0;
        if (gait.moving > 0.01) {
            if (phase < gait.duty) { // stands; the heel rises towards the end
                fore = gait.stride * (0.5 - phase / gait.duty);
                toe = toe_lift * clamp((phase / gait.duty - 0.75) / 0.25, 0.0, 1.0);
            } else {
                const double swing = (phase - gait.duty) / (1 - gait.duty);
                fore = gait.stride * (smooth_step(0, 1, swing) - 0.5);
                lift = (0.1 + 0.2 * gait.run) * std::sin(PI * swing) * gait.moving;
                toe = toe_lift * (1 - smooth_step(0, 0.5, swing));
            }
        }
        gait.fore[side] = fore / MAX_STRIDE;
        const bool by_rifle = _hold == HOLD_RIFLE_AIM || (_hold != HOLD_PISTOL_AIM && _last_hold == HOLD_RIFLE_AIM);
        fore += _aim * (1 - gait.moving) * (is_left ? 0.17 : -0.12) * (by_rifle ? 1 : 0.5);
        lift = mix(lift, 0.22, _air);
        fore = mix(fore, is_left ? -0.048 : 0.12, _air);

        const BonePlace& rest = pose.rig()[_foot[side]].at_rest;
        const float ankle = pose.rig()[_foot[RIGHT]].at_rest.place.y;
        const double width = 0.03 * _crouch * (is_left ? -1 : 1);
        _leg[side].reach(
            pose, {float(rest.place.x + width), float(ankle + lift), float(rest.place.z - fore)}, {0, 0, -1});
        pose.set_whole_turn(_foot[side], rx(-toe) * rest.turn);
    }
}

void SoldierAnimator::_swing_arms(Pose& pose, const Gait& gait) const
{
    for (Side side : {LEFT, RIGHT}) { // against the leg of the same side
        const double swing = 2 * gait.fore[side == LEFT ? RIGHT : LEFT];
        _turn(pose, _arm[side].upper, rx(swing * radians(24 + 36 * gait.run) * (1 - _air) - radians(30) * _air));
        _turn(pose, _arm[side].lower,
            rx(radians(8 + 80 * gait.run + 20 * _crouch) + radians(15) * _air + std::max(0.0, swing) * radians(10)));
    }
}

Vector3 SoldierAnimator::_throw_point() const
{
    constexpr Vector3 REST = ITEM_HAND.point, BACK{0.3f, 1.5f, 0.22f}, RELEASE{0.2f, 1.36f, -0.55f};
    if (_throw < 0.4)
        return mix(REST, BACK, float(smooth_step(0, 1, _throw / 0.4)));
    if (_throw < 0.62)
        return mix(BACK, RELEASE, float(smooth_step(0, 1, (_throw - 0.4) / 0.22)));
    return mix(RELEASE, REST, float(smooth_step(0, 1, (_throw - 0.62) / 0.38)));
}

SoldierAnimator::Target SoldierAnimator::_target(const Pose& pose, int hold, const BonePlace& chest) const
{
    const Vector3 hand = pose.rig()[_hand[RIGHT]].at_rest.place;
    Target target;
    if (hold == HOLD_NONE)
        return target;
    target.has_right = true;
    target.has_left = hold != HOLD_ITEM && hold != HOLD_TOOL;
    if (is_aimed(hold)) {
        const Quaternion look = pose.turned_from_rest(_head);
        const Vector3 eye = pose[_head] * _eye;
        if (hold == HOLD_RIFLE_AIM) {
            target.frame.turn = look * rx(std::atan(SIGHT_DROP));
            const Vector3 sight = eye + look * Vector3{0, 0, -EYE_RELIEF};
            target.frame.place = sight - target.frame.turn * SIGHT_REAR_REST;
            target.left = target.frame * FORE_GRIP_REST;
        } else {
            const Vector3 at = eye + look * Vector3{0, -PISTOL_SIGHT_HEIGHT, -PISTOL_RELIEF};
            target.frame = {at - look * hand, look};
            target.left = at + look * Vector3{-0.04f, -0.015f, 0};
        }
        return target;
    }
    Carry carry = hold == HOLD_RIFLE ? CARRY_RIFLE
        : hold == HOLD_PISTOL        ? CARRY_PISTOL
        : hold == HOLD_TOOL          ? TOOL_HAND
        : hold == HOLD_DEVICE        ? DEVICE_HAND
                                     : ITEM_HAND;
    if (hold == HOLD_ITEM && _throw >= 0)
        carry.point = _throw_point();
    target.frame.turn = chest.turn * rx(radians(carry.pitch));
    target.frame.place = chest * carry.point - target.frame.turn * hand;
    target.left = hold == HOLD_RIFLE ? target.frame * FORE_GRIP_REST
        : hold == HOLD_PISTOL        ? target.frame * hand + target.frame.turn * Vector3{-0.045f, -0.02f, 0}
                                     : chest * Vector3{-DEVICE_HAND.point.x, DEVICE_HAND.point.y, DEVICE_HAND.point.z};
    return target;
}

void SoldierAnimator::_hold_arms(Pose& pose) const
{
    const Rig& rig = pose.rig();
    const BonePlace chest = pose[_chest] * rig[_chest].at_rest.inverse();
    Target from = _target(pose, _hold_share < 1 ? _last_hold : _hold, chest), to = _target(pose, _hold, chest);
    const float share = float(smooth_step(0, 1, _hold_share));
    if (_throw >= 0 && !to.has_right) { // thrown with empty hands: only the right arm joins in
        to.frame = _target(pose, HOLD_ITEM, chest).frame;
        to.has_right = true;
    }
    const BonePlace frame = from.has_right && to.has_right ? mix(from.frame, to.frame, share)
        : to.has_right                                     ? to.frame
                                                           : from.frame;
    const float right = float(mix(from.has_right, to.has_right, share));
    if (right > 0.001f) {
        const BonePlace& rest = rig[_hand[RIGHT]].at_rest;
        _arm[RIGHT].reach(pose, frame * rest.place, {0.4f, -0.7f, 0.1f}, right);
        pose.set_whole_turn(_hand[RIGHT], frame.turn * rest.turn, right);
    }
    const float left = float(mix(from.has_left, to.has_left, share));
    if (left > 0.001f) {
        const Vector3 target = from.has_left && to.has_left ? mix(from.left, to.left, share)
            : to.has_left                                   ? to.left
                                                            : from.left;
        _arm[LEFT].reach(pose, target, {-0.3f, -0.8f, 0}, left);
        pose.set_whole_turn(_hand[LEFT], frame.turn * rig[_hand[LEFT]].at_rest.turn, left);
    }
}
