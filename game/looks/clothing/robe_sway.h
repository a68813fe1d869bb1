#pragma once

#include "models/skeleton.h"

// Lets the skirt of a robe trail behind its wearer, overshoot and settle. Child of the skeleton; without it the skirt
// follows the hips.
class RobeSway : public Node {
public:
    explicit RobeSway(Skeleton& skeleton);

    // Of figures that walk on the spot, metres a second: x to their left, z ahead.
    Vector3 extra_speed;

private:
    void _swing(double seconds);

    Skeleton& _skeleton;
    const int _bone, _pelvis;
    bool _has_place = false;
    Vector3 _place, _speed, _offset, _rate;
};
