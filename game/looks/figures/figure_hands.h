#pragma once

#include "game/core/hold.h"
#include "models/skeleton.h"

enum class ItemKind;

// Both arms of a dressed person, and what lies in its right hand.
class FigureHands {
public:
    FigureHands(Skeleton& skeleton, Vector3 eye_at_rest);

    void choose(int hold); // blends over from the last one
    int hold() const { return _hold; }
    void show_item(ItemKind item, bool is_there = true); // glowing guns look like themselves, all else as one holds it
    void advance(double seconds);

    double aim() const; // 0 to 1
    // Arms, hands, fingers and prop. down: share of the left hand raised above the head.
    void pose(double down);

    Vector3 eye() const;
    Vector3 muzzle() const; // of what is held; else the hand

private:
    struct Target { // for both hands; either may be missing
        bool has_right = false, has_left = false;
        BonePlace frame; // carries the held thing from its rest in the soldier's hand
        Vector3 left;
    };
    struct Finger {
        int bone;
        float curl, relaxed; // radians
    };
    double _share_of(bool (*is)(int)) const;
    double _bend() const;
    Target _target(int hold) const;
    Vector3 _fore_grip(const BonePlace& frame) const;
    Vector3 _below_fore_end(const BonePlace& frame) const;
    BonePlace _hand_on_grip() const;
    Quaternion _hand_turn(bool is_left, const Quaternion& held) const;
    void _hold_arms();
    void _raise_left(double share);
    void _curl(bool is_left, double grip, double relaxed_share) const;
    void _show_prop();

    Skeleton& _skeleton;
    Pose& _pose;
    int _head, _chest;
    Limb _arms[2]; // right, left
    std::vector<Finger> _fingers[2];
    int _thumbs[2][3];
    float _palms[2]; // from the wrist to the knuckles
    Vector3 _eye;    // seen from the head

    int _hold = HOLD_NONE, _last_hold = HOLD_NONE;
    ItemKind _gun;     // that looks like no other, or none
    ItemKind _item;    // whatever it is
    double _share = 1; // from the last hold to this one
    double _grip[2] = {}, _pistol_grip = 0;

    BonePlace _frame; // of what is held now
    struct Prop {
        int hold;
        ItemKind item;
        Handle<Node3D> node;
        BonePlace offset;
    };
    std::vector<Prop> _props; // made when first shown
    Handle<Node3D> _shown;
    BonePlace _shown_offset;
};
