#include "math/placing.h"

#include <cmath>

Transform upright_along(Vector3 way, Vector3 place) { return Transform::from_axes(way, UP, cross(way, UP), place); }

Transform upright_facing(Vector3 ahead, Vector3 place)
{
    return Transform::from_axes(cross(UP, ahead), UP, ahead, place);
}

Transform slope_between(Vector3 from, Vector3 to, float thickness)
{
    const Vector3 z = normalized(to - from), x = normalized(cross(UP, z)), y = cross(z, x);
    return Transform::from_axes(x, y, z, (from + to) * 0.5f - y * (thickness / 2));
}

Transform rod_between(Vector3 from, Vector3 to)
{
    const Vector3 y = normalized(to - from), x = normalized(cross(y, std::fabs(y.y) > 0.9f ? Vector3{1, 0, 0} : UP));
    return Transform::from_axes(x, y, cross(x, y), (from + to) * 0.5f);
}
