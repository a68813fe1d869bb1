#include "game/looks/clothing/robe_sway.h"

static constexpr float LEAN = 0.018f; // radians for each metre a second
static constexpr float STIFFNESS = 30, DAMPING = 4, KICK = 0.05f, WIDEST = 0.2f, FASTEST = 12;

static Vector3 at_most(Vector3 v, float length) { return v.length() > length ? normalized(v) * length : v; }

RobeSway::RobeSway(Skeleton& skeleton)
    : Node("Fest_Schwung")
    , _skeleton(skeleton)
    , _bone(skeleton.pose.rig().find("fest_rock"))
    , _pelvis(skeleton.pose.rig().find("pelvis"))
{
    if (_bone >= 0 && _pelvis >= 0)
        skeleton.change_pose(Skeleton::OVERLAYS, *this, [this](double seconds) { _swing(seconds); });
}

void RobeSway::_swing(double seconds)
{
    const float time = static_cast<float>(seconds);
    if (time <= 0)
        return;
    const Vector3 place = _skeleton.world_position();
    const Quaternion heading = Quaternion::of(_skeleton.world());
    const Vector3 moved = _has_place ? heading.inverse() * (place - _place) / time : Vector3{};
    _place = place;
    _has_place = true;

    const Vector3 speed = at_most((moved + extra_speed).flat(), FASTEST);
    const Vector3 pull = (speed * -LEAN - _offset) * STIFFNESS - _rate * DAMPING - (speed - _speed) * (KICK / time);
    _speed = speed;
    _rate += pull * time;
    _offset = at_most(_offset + _rate * time, WIDEST);

    const float angle = _offset.length();
    if (angle > 0.0001f) // in the figure's axes, not in those of the swaying hips
        _skeleton.pose.turn(_bone, Quaternion::about(normalized(Vector3{-_offset.z, 0, _offset.x}), angle));
}
