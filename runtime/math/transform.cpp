#include "math/transform.h"

#include <cmath>

Transform Transform::at(Vector3 place)
{
    Transform result;
    result.set_place(place);
    return result;
}

Transform Transform::from_axes(Vector3 x, Vector3 y, Vector3 z, Vector3 place)
{
    return {{{x.x, y.x, z.x, place.x}, {x.y, y.y, z.y, place.y}, {x.z, y.z, z.z, place.z}}};
}

Transform Transform::of(Vector3 place, Vector3 rotation, Vector3 scale)
{
    const float cx = std::cos(rotation.x), sx = std::sin(rotation.x);
    const float cy = std::cos(rotation.y), sy = std::sin(rotation.y);
    const float cz = std::cos(rotation.z), sz = std::sin(rotation.z);
    return from_axes(Vector3{cy * cz + sy * sx * sz, cx * sz, cy * sx * sz - sy * cz} * scale.x,
        Vector3{sy * sx * cz - cy * sz, cx * cz, sy * sz + cy * sx * cz} * scale.y,
        Vector3{sy * cx, -sx, cy * cx} * scale.z, place);
}

Transform Transform::looking(Vector3 from, Vector3 to, Vector3 up)
{
    Vector3 back = normalized(from - to);
    if (back == Vector3{})
        return at(from);
    Vector3 right = normalized(cross(up, back));
    if (right == Vector3{}) // straight up or down
        right = {1, 0, 0};
    return from_axes(right, cross(back, right), back, from);
}

void Transform::set_place(Vector3 place) { rows[0][3] = place.x, rows[1][3] = place.y, rows[2][3] = place.z; }

Vector3 Transform::scale() const
{
    Vector3 scale{axis(0).length(), axis(1).length(), axis(2).length()};
    return dot(cross(axis(0), axis(1)), axis(2)) < 0 ? Vector3{-scale.x, scale.y, scale.z} : scale;
}

Vector3 Transform::rotation() const
{
    Vector3 size = scale();
    Vector3 x = axis(0) / size.x, y = axis(1) / size.y, z = axis(2) / size.z;
    float sine = -z.y < -1 ? -1 : -z.y > 1 ? 1 : -z.y;
    if (std::fabs(sine) > 0.99999f) // looks straight up or down: yaw and roll turn alike
        return {std::asin(sine), std::atan2(-x.z, x.x), 0};
    return {std::asin(sine), std::atan2(z.x, z.z), std::atan2(x.y, y.y)};
}

Vector3 Transform::turned(Vector3 v) const
{
    return {rows[0][0] * v.x + rows[0][1] * v.y + rows[0][2] * v.z,
        rows[1][0] * v.x + rows[1][1] * v.y + rows[1][2] * v.z, rows[2][0] * v.x + rows[2][1] * v.y + rows[2][2] * v.z};
}

Vector3 Transform::operator*(Vector3 point) const { return turned(point) + place(); }

Transform Transform::operator*(const Transform& inner) const
{
    return from_axes(turned(inner.axis(0)), turned(inner.axis(1)), turned(inner.axis(2)), *this * inner.place());
}

Transform Transform::inverse() const
{
    const Vector3 x = axis(0), y = axis(1), z = axis(2);
    const float volume = dot(x, cross(y, z));
    if (volume == 0)
        return {};
    const Vector3 a = cross(y, z) / volume, b = cross(z, x) / volume, c = cross(x, y) / volume, p = place();
    return {{{a.x, a.y, a.z, -dot(a, p)}, {b.x, b.y, b.z, -dot(b, p)}, {c.x, c.y, c.z, -dot(c, p)}}};
}

float yaw_of(Vector3 direction) { return std::atan2(-direction.x, -direction.z); }

float pitch_of(Vector3 direction) { return std::atan2(direction.y, std::hypot(direction.x, direction.z)); }

Vector3 direction_of(float yaw, float pitch)
{
    return {-std::sin(yaw) * std::cos(pitch), std::sin(pitch), -std::cos(yaw) * std::cos(pitch)};
}
