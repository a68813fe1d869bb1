#include "game/core/game_world.h"

#include "game/core/spawn_kinds.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

GameWorld::GameWorld()
    : Node3D("World")
    , players(add<SpawnRoot>("Players", &build_entity))
    , enemies(add<SpawnRoot>("Enemies", &build_entity))
    , pickups(add<SpawnRoot>("Pickups", &build_entity))
    , projectiles(add<SpawnRoot>("Projectiles", &build_entity))
    , animals(add<SpawnRoot>("Animals", &build_entity))
    , mines(add<SpawnRoot>("Mines", &build_entity))
    , npcs(add<SpawnRoot>("Npcs", &build_entity))
{
}

Node& GameWorld::spawn(SpawnRoot& root, Record record)
{
    record.set("n", record.text("t") + std::to_string(++_spawn_counter));
    return root.spawn(record);
}

GameWorld& world_of(const Node& node) { return static_cast<GameWorld&>(*node.tree().scene()); }
