#include "game/core/spawn_points.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_ground.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

Vector3 SpawnPoints::ring(int slot)
{
    if (slot <= 0)
        return {};
    double angle = slot * TAU / 8, radius = 1.5 + slot / 8;
    return Vector3{static_cast<float>(std::cos(angle) * radius), 0, static_cast<float>(std::sin(angle) * radius)};
}

Vector3 SpawnPoints::grid(int slot)
{
    return {static_cast<float>(slot % 4) * 1.2f, 0, static_cast<float>(slot / 4 % 2) * 1.2f};
}

Vector3 team_spawn(const GameWorld& world, int team)
{
    const char* name = Teams::SPAWN_NODES[std::clamp(team, 0, Teams::COUNT - 1)];
    const Node* spawns = world.child("TeamSpawns");
    if (const Node3D* marker = spawns ? spawns->child<Node3D>(name) : nullptr)
        return marker->world_position();
    warn("Team-Spawn %s fehlt unter TeamSpawns.", name);
    return {};
}

Vector3 player_spawn_position(const GameWorld& world, int team, int slot, const Vector3* from)
{
    const SpawnPoints& points = world.spawn_points;
    if (points.of_map)
        if (std::optional<Vector3> place = points.of_map(team, slot, from))
            return *place;
    if (from && points.of_capture_points)
        if (std::optional<Vector3> place = points.of_capture_points(team, slot, *from))
            return *place;
    if (map_profile(world).is_underground())
        return team_spawn(world, team) + SpawnPoints::grid(slot);
    Vector3 place = team_spawn(world, team) + SpawnPoints::ring(slot);
    return ground_at(world, place, 80).value_or(place);
}
