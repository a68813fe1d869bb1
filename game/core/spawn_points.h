#pragma once

#include "base/function.h"
#include "base/value.h"
#include "math/vector3.h"

#include <optional>

class GameWorld;

// Where people arrive. Maps and capture points may know better places than the faction's marker.
struct SpawnPoints {
    // Set by a map's builder: the place of that faction and slot; `from` is where somebody fell who comes back.
    Function<std::optional<Vector3>(int team, int slot, const Vector3* from)> of_map;
    // Set by the capture points: the one that the faction holds, if it is nearer than its marker.
    Function<std::optional<Vector3>(int team, int slot, Vector3 from)> of_capture_points;

    // Places of the map that people's files name, beside the factions' markers.
    Record anchors;

    static Vector3 ring(int slot); // round a marker: eight places, then wider
    static Vector3 grid(int slot); // in narrow rooms
};

Vector3 team_spawn(const GameWorld& world, int team);
// `from`: where somebody fell who comes back to life.
Vector3 player_spawn_position(const GameWorld& world, int team, int slot, const Vector3* from = nullptr);
