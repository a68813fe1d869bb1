#include "models/pose.h"

#include "math/scalar.h"

#include <cmath>

Pose::Pose(Shared<const Rig> rig) : _rig(std::move(rig)) { reset(); }

void Pose::reset()
{
    _local.resize(_rig->size());
    _whole.resize(_rig->size());
    for (int bone = 0; bone < _rig->size(); ++bone)
        _local[bone] = (*_rig)[bone].rest;
    _valid = 0;
}

void Pose::set_local(int bone, const BonePlace& place)
{
    _local[bone] = place;
    if (bone < _valid)
        _valid = bone;
}

void Pose::set_turn(int bone, const Quaternion& turn)
{
    set_local(bone, {_local[bone].place, turn, _local[bone].size});
}
void Pose::set_place(int bone, Vector3 place) { set_local(bone, {place, _local[bone].turn, _local[bone].size}); }
void Pose::set_size(int bone, float size) { set_local(bone, {_local[bone].place, _local[bone].turn, size}); }

const BonePlace& Pose::operator[](int bone) const
{
    for (; _valid <= bone; ++_valid) {
        const int parent = (*_rig)[_valid].parent;
        _whole[_valid] = parent < 0 ? _local[_valid] : _whole[parent] * _local[_valid];
    }
    return _whole[bone];
}

void Pose::set_whole_turn(int bone, const Quaternion& turn, float weight)
{
    const int parent = (*_rig)[bone].parent;
    const Quaternion local = parent < 0 ? turn : (*this)[parent].turn.inverse() * turn;
    set_turn(bone, weight >= 1 ? local : mix(_local[bone].turn, local, weight));
}

void Pose::point(int bone, int child, Vector3 direction)
{
    const BonePlace& rest = (*_rig)[bone].at_rest;
    const Vector3 to_child = (*_rig)[child].at_rest.place - rest.place;
    set_whole_turn(bone, Quaternion::between(to_child, direction) * rest.turn);
}

Limb Limb::of(const Rig& rig, std::string_view upper, std::string_view lower, std::string_view end)
{
    Limb limb{rig.find(upper), rig.find(lower), rig.find(end)};
    if (limb.upper < 0 || limb.lower < 0 || limb.end < 0)
        return {};
    const Vector3 joint = rig[limb.lower].at_rest.place;
    limb.upper_length = rig[limb.upper].at_rest.place.distance(joint);
    limb.lower_length = rig[limb.end].at_rest.place.distance(joint);
    return limb;
}

void Limb::reach(Pose& pose, Vector3 target, Vector3 bend, float weight) const
{
    const Quaternion upper_before = pose.local(upper).turn, lower_before = pose.local(lower).turn;
    const Vector3 root = pose[upper].place, way = target - root;
    const Vector3 line = normalized(way);
    const float distance = clamp(way.length(), 0.05f, 0.999f * length());
    const float cosine = clamp((upper_length * upper_length + distance * distance - lower_length * lower_length)
            / (2 * upper_length * distance),
        -1.f, 1.f);
    Vector3 side = bend - line * dot(bend, line);
    if (side.length() < 0.001f)
        side = cross({0, 0, -1}, line);
    const Vector3 joint = root + (line * cosine + normalized(side) * std::sqrt(1 - cosine * cosine)) * upper_length;
    pose.point(upper, lower, joint - root);
    pose.point(lower, end, root + line * distance - joint);
    if (weight < 1) {
        pose.set_turn(upper, mix(upper_before, pose.local(upper).turn, weight));
        pose.set_turn(lower, mix(lower_before, pose.local(lower).turn, weight));
    }
}
