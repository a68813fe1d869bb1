#include "render/matrix4.h"

Matrix4 Matrix4::from(const Transform& t)
{
    Matrix4 out;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            out.m[column * 4 + row] = t.rows[row][column];
    return out;
}

Matrix4 Matrix4::perspective(float left, float right, float bottom, float top, float near, float far)
{
    return {{2 / (right - left), 0, 0, 0, 0, 2 / (top - bottom), 0, 0, (right + left) / (right - left),
        (top + bottom) / (top - bottom), -(far + near) / (far - near), -1, 0, 0, -2 * far * near / (far - near), 0}};
}

Matrix4 Matrix4::parallel(float left, float right, float bottom, float top, float near, float far)
{
    return {{2 / (right - left), 0, 0, 0, 0, 2 / (top - bottom), 0, 0, 0, 0, -2 / (far - near), 0,
        -(right + left) / (right - left), -(top + bottom) / (top - bottom), -(far + near) / (far - near), 1}};
}

Matrix4 Matrix4::operator*(const Matrix4& inner) const
{
    Matrix4 out;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) {
            float sum = 0;
            for (int k = 0; k < 4; ++k)
                sum += m[k * 4 + row] * inner.m[column * 4 + k];
            out.m[column * 4 + row] = sum;
        }
    return out;
}

Frustum::Frustum(const Matrix4& clip)
{
    for (int i = 0; i < 6; ++i) {
        float sign = i % 2 ? -1.f : 1.f;
        int row = i / 2;
        Vector3 inwards{
            clip.m[3] + sign * clip.m[row], clip.m[7] + sign * clip.m[4 + row], clip.m[11] + sign * clip.m[8 + row]};
        float length = inwards.length();
        _planes[i] = {inwards / length, (clip.m[15] + sign * clip.m[12 + row]) / length};
    }
}

bool Frustum::sees(const Box3& box) const
{
    for (const Plane& plane : _planes) {
        Vector3 n = plane.inwards;
        Vector3 best{
            n.x > 0 ? box.high.x : box.low.x, n.y > 0 ? box.high.y : box.low.y, n.z > 0 ? box.high.z : box.low.z};
        if (dot(n, best) + plane.distance < 0)
            return false;
    }
    return true;
}

bool Frustum::sees(Vector3 centre, float radius) const
{
    for (const Plane& plane : _planes)
        if (dot(plane.inwards, centre) + plane.distance < -radius)
            return false;
    return true;
}
