#pragma once

#include "base/function.h"
#include "math/vector3.h"

#include <optional>

class GameWorld;

// What a map knows of its ground beyond its bodies. Its builder fills in what it has.
struct MapGround {
    Function<float(float x, float z)> hill_height;              // of the terrain; 0 where nothing is set
    Function<std::optional<Vector3>(Vector3 point)> find_floor; // answers instead of the rays

    float height_at(float x, float z) const;
};

inline constexpr float GROUND_LIFT = 0.05f; // above what was found, so that nothing starts inside the ground

// Where something stands that is put down at that point: nothing when there is no ground.
std::optional<Vector3> ground_at(const GameWorld& world, Vector3 point, float search_height);
Vector3 floor_at(const GameWorld& world, Vector3 point, float floor_height); // never fails
