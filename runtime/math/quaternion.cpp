#include "math/quaternion.h"

#include <cmath>

static Quaternion normalized(Quaternion q)
{
    const float k = 1 / std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    return {q.x * k, q.y * k, q.z * k, q.w * k};
}

Quaternion Quaternion::about(Vector3 axis, float radians)
{
    const Vector3 part = normalized(axis) * std::sin(radians / 2);
    return part == Vector3{} ? Quaternion{} : Quaternion{part.x, part.y, part.z, std::cos(radians / 2)};
}

Quaternion Quaternion::between(Vector3 from, Vector3 to)
{
    const Vector3 a = ::normalized(from), b = ::normalized(to);
    if (a == Vector3{} || b == Vector3{})
        return {};
    const float cosine = dot(a, b);
    if (cosine < -0.99999f) { // any axis across will do
        Vector3 side = cross(a, std::fabs(a.x) < 0.7f ? Vector3{1, 0, 0} : Vector3{0, 1, 0});
        return about(side, float(M_PI));
    }
    const Vector3 axis = cross(a, b);
    return normalized({axis.x, axis.y, axis.z, 1 + cosine});
}

Quaternion Quaternion::from_axes(Vector3 x, Vector3 y, Vector3 z)
{
    const float trace = x.x + y.y + z.z;
    if (trace > 0)
        return normalized({y.z - z.y, z.x - x.z, x.y - y.x, 1 + trace});
    if (x.x > y.y && x.x > z.z)
        return normalized({1 + x.x - y.y - z.z, y.x + x.y, z.x + x.z, y.z - z.y});
    if (y.y > z.z)
        return normalized({y.x + x.y, 1 + y.y - x.x - z.z, z.y + y.z, z.x - x.z});
    return normalized({z.x + x.z, z.y + y.z, 1 + z.z - x.x - y.y, x.y - y.x});
}

Quaternion Quaternion::of(const Transform& t)
{
    return from_axes(::normalized(t.axis(0)), ::normalized(t.axis(1)), ::normalized(t.axis(2)));
}

Quaternion mix(const Quaternion& from, const Quaternion& to, float share)
{
    float cosine = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w, sign = 1;
    if (cosine < 0)
        cosine = -cosine, sign = -1;
    float a = 1 - share, b = share;
    if (cosine < 0.9995f) { // closer together a straight line is as good
        const float angle = std::acos(cosine), sine = std::sin(angle);
        a = std::sin(a * angle) / sine;
        b = std::sin(b * angle) / sine;
    }
    b *= sign;
    return normalized({from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b});
}
