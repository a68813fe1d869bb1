#pragma once

#include "base/value.h"
#include "scene/node3d.h"

class SpawnRoot;

// The root of a map: the same nodes on every machine, built before it connects.
class GameWorld : public Node3D {
public:
    GameWorld();

    // What every machine sees is spawned below one of these.
    SpawnRoot& players;
    SpawnRoot& enemies;
    SpawnRoot& pickups;
    SpawnRoot& projectiles;
    SpawnRoot& animals;
    SpawnRoot& mines;
    SpawnRoot& npcs;

    Node& spawn(SpawnRoot& root, Record record); // server; gives the record its name "n"

private:
    int _spawn_counter = 0;
};

// The map that the node is part of.
GameWorld& world_of(const Node& node);
