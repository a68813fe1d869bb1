#pragma once

#include "math/quaternion.h"

#include <string>
#include <string_view>
#include <vector>

// Where a bone is, how it is turned and grown. Growing is even on all sides: then turns and sizes never mix.
struct BonePlace {
    Vector3 place;
    Quaternion turn;
    float size = 1;

    Vector3 operator*(Vector3 point) const { return place + turn * (point * size); }
    BonePlace operator*(const BonePlace& inner) const
    {
        return {*this * inner.place, turn * inner.turn, size * inner.size};
    }
    BonePlace inverse() const { return {turn.inverse() * (place * (-1 / size)), turn.inverse(), 1 / size}; }
    Transform transform() const
    {
        return Transform::from_axes(
            turn * Vector3{size, 0, 0}, turn * Vector3{0, size, 0}, turn * Vector3{0, 0, size}, place);
    }
};

BonePlace mix(const BonePlace& from, const BonePlace& to, float share);

// The bones of a model at rest. Shared by all figures made from it.
class Rig {
public:
    struct Bone {
        std::string name;
        int parent = -1;   // always an earlier one
        BonePlace rest;    // seen from the parent
        BonePlace at_rest; // seen from the skeleton
    };

    int add(std::string name, int parent, const BonePlace& rest);
    int find(std::string_view name) const; // -1 when missing
    const std::vector<Bone>& bones() const { return _bones; }
    const Bone& operator[](int bone) const { return _bones[bone]; }
    int size() const { return static_cast<int>(_bones.size()); }

private:
    std::vector<Bone> _bones;
};

// Which bones pull the corners of a mesh: Surface::joints counts in this list. Bones are found by name, so a garment
// fits every skeleton that has them.
struct Skin {
    struct Bind {
        std::string bone;
        Transform to_bone; // from the mesh at rest into the bone's own axes
    };
    std::vector<Bind> binds;

    int find(std::string_view bone) const; // -1 when missing
};
