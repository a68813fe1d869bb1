#pragma once

#include "game/looks/figures/character_figure.h"
#include "models/pose.h"

// Moves the classic soldier without any clip: each step computes the whole pose from rest. Its numbers belong to the
// bones and the rifle of characters/rig/soldat_rig_uniform.glb. The figure faces -z, +x is its right.
class SoldierAnimator {
public:
    // False, and a warning, when a bone is missing.
    bool setup(Pose& pose);
    bool is_ready() const { return _is_ready; }

    void update(Pose& pose, double seconds, const CharacterFigure::Motion& motion);
    void fire_shot() { _fire_left = FIRE_LINGER; } // the weapon stays up for a moment
    void throw_item() { _throw = 0; }
    double throw_progress() const { return _throw; } // 0 to 1; below 0: no throw

    // Also what the look figures go by, turned to their side.
    static constexpr double FIRE_LINGER = 0.6;
    static constexpr Vector3 SIGHT_REAR_REST{0.355f, 0.972f, -0.035f};
    static constexpr Vector3 FORE_GRIP_REST{0.355f, 0.845f, -0.295f};
    static constexpr float EYE_RELIEF = 0.11f;
    static constexpr float PISTOL_SIGHT_HEIGHT = 0.085f;
    struct Carry {
        Vector3 point;
        float pitch; // degrees
    };
    static constexpr Carry CARRY_RIFLE{{0.1f, 1.04f, -0.14f}, -26}, CARRY_PISTOL{{0.06f, 1.12f, -0.2f}, -38},
        ITEM_HAND{{0.2f, 1.2f, -0.2f}, 0}, TOOL_HAND{{0.17f, 1.25f, -0.3f}, 6}, DEVICE_HAND{{0.1f, 1.15f, -0.22f}, 25};

private:
    enum Side { LEFT, RIGHT };
    struct Gait;
    struct Target { // for both hands; either may be missing
        bool has_right = false, has_left = false;
        BonePlace frame; // carries the hand, and what lies in it, from its rest
        Vector3 left;
    };
    void _turn(Pose& pose, int bone, const Quaternion& turn) const;
    void _trunk(Pose& pose, const Gait& gait, double look_pitch) const;
    void _legs(Pose& pose, Gait& gait) const;
    void _swing_arms(Pose& pose, const Gait& gait) const;
    void _hold_arms(Pose& pose) const;
    Target _target(const Pose& pose, int hold, const BonePlace& chest) const;
    Vector3 _throw_point() const;

    bool _is_ready = false;
    int _hips, _spine, _chest, _neck, _head, _hand[2], _foot[2];
    Limb _leg[2], _arm[2];
    Vector3 _eye; // seen from the head

    double _phase = 0, _time = 0, _speed = 0, _crouch = 0, _air = 0, _aim = 0, _throw = -1, _fire_left = 0;
    int _hold = HOLD_NONE, _last_hold = HOLD_NONE;
    double _hold_share = 1; // from the last hold to this one
};
