#pragma once

#include "math/transform.h"

// An upright box around something. A new one is empty: it touches nothing, and adding it changes nothing.
struct Box3 {
    Vector3 low{1e30f, 1e30f, 1e30f};
    Vector3 high{-1e30f, -1e30f, -1e30f};

    void add(Vector3 point)
    {
        low = lowest(low, point);
        high = highest(high, point);
    }
    void add(const Box3& box)
    {
        low = lowest(low, box.low);
        high = highest(high, box.high);
    }
    bool operator==(const Box3&) const = default;
    bool is_empty() const { return low.x > high.x; }
    Vector3 middle() const { return is_empty() ? Vector3{} : (low + high) * 0.5f; }
    Vector3 size() const { return is_empty() ? Vector3{} : high - low; }
    float half_surface() const
    {
        Vector3 s = size();
        return s.x * s.y + s.y * s.z + s.z * s.x;
    }
    Box3 grown(float by) const { return {low - Vector3{by, by, by}, high + Vector3{by, by, by}}; }
    bool contains(const Box3& box) const
    {
        return low.x <= box.low.x && low.y <= box.low.y && low.z <= box.low.z && high.x >= box.high.x
            && high.y >= box.high.y && high.z >= box.high.z;
    }
    Vector3 nearest(Vector3 point) const { return lowest(highest(point, low), high); }
    float distance(Vector3 point) const { return nearest(point).distance(point); }
    bool touches(const Box3& box) const
    {
        return low.x <= box.high.x && high.x >= box.low.x && low.y <= box.high.y && high.y >= box.low.y
            && low.z <= box.high.z && high.z >= box.low.z;
    }
};

// The box that holds the turned one.
inline Box3 operator*(const Transform& t, const Box3& box)
{
    if (box.is_empty())
        return box;
    const Vector3 half = box.size() * 0.5f, middle = t * box.middle();
    Vector3 reach;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            reach[row] += __builtin_fabsf(t.rows[row][column]) * half[column];
    return {middle - reach, middle + reach};
}
