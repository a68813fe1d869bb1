#pragma once

#include "math/transform.h"

// A turn that blends well. a * b turns by b first. Always of length 1.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion about(Vector3 axis, float radians);
    static Quaternion of(const Transform& transform);             // without its scale
    static Quaternion between(Vector3 from, Vector3 to);          // the shortest way; nothing for a zero vector
    static Quaternion from_axes(Vector3 x, Vector3 y, Vector3 z); // right-handed, of length 1

    Quaternion inverse() const { return {-x, -y, -z, w}; }
    Vector3 operator*(Vector3 v) const
    {
        const Vector3 axis{x, y, z}, side = cross(axis, v) * 2;
        return v + side * w + cross(axis, side);
    }
    Quaternion operator*(const Quaternion& b) const
    {
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y - x * b.z + y * b.w + z * b.x,
            w * b.z + x * b.y - y * b.x + z * b.w, w * b.w - x * b.x - y * b.y - z * b.z};
    }
    bool operator==(const Quaternion&) const = default;
};

Quaternion mix(const Quaternion& from, const Quaternion& to, float share); // at even speed, the short way round
