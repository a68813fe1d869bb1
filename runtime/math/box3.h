#pragma once

#include "math/vector3.h"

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
    bool is_empty() const { return low.x > high.x; }
    Vector3 middle() const { return (low + high) * 0.5f; }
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
    bool touches(const Box3& box) const
    {
        return low.x <= box.high.x && high.x >= box.low.x && low.y <= box.high.y && high.y >= box.low.y
            && low.z <= box.high.z && high.z >= box.low.z;
    }
};
