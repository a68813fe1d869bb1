#pragma once

#include "base/function.h"
#include "base/value.h"
#include "math/vector2.h"
#include "math/vector3.h"

#include <optional>
#include <vector>

class GameWorld;

// What a map knows of its ground beyond its bodies. Its builder fills in what it has.
struct MapGround {
    Function<float(float x, float z)> hill_height;              // of the terrain; 0 where nothing is set
    Function<std::optional<Vector3>(Vector3 point)> find_floor; // answers instead of the rays
    Function<const char*(Vector3 place)> footstep;              // how a step sounds there
    Function<bool(Vector3 place)> has_own_music;                // in a shop, for instance

    Rect area{-2500, -3500, 5000, 7000}; // all of it; x and z
    std::vector<Record> seats;           // as map objects; beyond those that are map objects anyway

    float height_at(float x, float z) const;
    const char* footstep_at(Vector3 place) const { return footstep ? footstep(place) : "footstep"; }
};

inline constexpr float GROUND_LIFT = 0.05f; // above what was found, so that nothing starts inside the ground

// Where something stands that is put down at that point: nothing when there is no ground.
std::optional<Vector3> ground_at(const GameWorld& world, Vector3 point, float search_height);
Vector3 floor_at(const GameWorld& world, Vector3 point, float floor_height); // never fails
