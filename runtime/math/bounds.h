#pragma once

#include "math/transform.h"

// The smallest box, along the axes, that holds something. Starts empty.
struct Bounds {
    Vector3 low{1e30f, 1e30f, 1e30f}, high{-1e30f, -1e30f, -1e30f};

    bool is_empty() const { return low.x > high.x; }
    Vector3 size() const { return is_empty() ? Vector3{} : high - low; }
    Vector3 centre() const { return is_empty() ? Vector3{} : (low + high) * 0.5f; }
    bool operator==(const Bounds&) const = default;

    void add(Vector3 point)
    {
        low = lowest(low, point);
        high = highest(high, point);
    }
    void add(const Bounds& other)
    {
        low = lowest(low, other.low);
        high = highest(high, other.high);
    }
    Bounds grown(float by) const { return {low - Vector3{by, by, by}, high + Vector3{by, by, by}}; }
    bool contains(Vector3 p) const
    {
        return p.x >= low.x && p.y >= low.y && p.z >= low.z && p.x <= high.x && p.y <= high.y && p.z <= high.z;
    }
    bool touches(const Bounds& o) const
    {
        return low.x <= o.high.x && o.low.x <= high.x && low.y <= o.high.y && o.low.y <= high.y && low.z <= o.high.z
            && o.low.z <= high.z;
    }
    Vector3 nearest(Vector3 point) const { return lowest(highest(point, low), high); }
    float distance(Vector3 point) const { return nearest(point).distance(point); }
};

// The box that holds the turned one.
inline Bounds operator*(const Transform& t, const Bounds& box)
{
    if (box.is_empty())
        return box;
    Vector3 half = (box.high - box.low) * 0.5f, centre = t * box.centre(), reach;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            reach[row] += __builtin_fabsf(t.rows[row][column]) * half[column];
    return {centre - reach, centre + reach};
}
