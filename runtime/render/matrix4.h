#pragma once

#include "math/box3.h"

// For the graphics chip only: columns one after the other. Everything else uses Transform.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4 from(const Transform& t);
    // The sides are given one metre ahead.
    static Matrix4 perspective(float left, float right, float bottom, float top, float near, float far);
    static Matrix4 parallel(float left, float right, float bottom, float top, float near, float far);
    Matrix4 operator*(const Matrix4& inner) const;
};

// What a camera or a shadow map can see.
class Frustum {
public:
    Frustum() = default;
    explicit Frustum(const Matrix4& clip_from_world);
    bool sees(const Box3& box) const;
    bool sees(Vector3 centre, float radius) const;

private:
    struct Plane {
        Vector3 inwards; // of length 1
        float distance = 0;
    } _planes[6];
};
