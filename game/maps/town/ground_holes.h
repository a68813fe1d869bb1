#pragma once

#include "math/polygon.h"
#include "models/mesh.h"

// Rectangles that cellars, ramps and entrances cut out of the flat ground. What is cut is open to feet, shots and sight
// alike.
class GroundHoles {
public:
    static constexpr int MOST = 16;

    void add(Vector2 centre, Vector2 axis, Vector2 half); // with a warning when there are too many

    bool contains(Vector2 point, double margin = 0) const;
    bool touches(const Box3& box) const;
    void cut(Surface& flat) const; // takes the holes out of a surface that lies about level

private:
    std::vector<TurnedRect> _holes;
};
