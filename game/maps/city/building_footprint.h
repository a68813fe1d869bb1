#pragma once

#include "math/transform.h"
#include "math/vector2.h"

class CityMesh;

// A building of the town as an upright box, seen from a chosen front: x points out of it, y up.
struct BuildingFootprint {
    static constexpr Vector2 NORTH{0, -1}, SOUTH{0, 1}, EAST{1, 0}, WEST{-1, 0};

    static BuildingFootprint fit(const CityMesh& building, Vector2 facing);

    Transform transform; // its origin lies in the middle, on the building's foot
    float depth = 0;     // along x
    float width = 0;     // of the front wall
    float height = 0;
};
