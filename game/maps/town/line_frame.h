#pragma once

#include "base/value.h"
#include "math/transform.h"

// A line on the map as a frame of its own: x runs along it, y up, z to its right; the middle of its foot is the origin.
struct LineFrame {
    LineFrame(const Record& line, float lift);

    Vector3 a, b; // ends, on the ground
    float length;
    Transform middle;
    Transform at(Vector3 place) const { return middle * Transform::at(place); }
    // `from_start` metres along the line.
    Transform along(float from_start, float up, float right = 0) const
    {
        return at({from_start - length / 2, up, right});
    }
};
