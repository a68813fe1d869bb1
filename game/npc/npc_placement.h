#pragma once

#include "math/vector3.h"

class GameWorld;
struct NpcDefinition;

struct NpcPlace {
    Vector3 place;
    float yaw = 0;
};

// Where an NPC stands, as its file says: metres from an anchor, on the ground found there, facing a direction, an
// angle or another anchor.
NpcPlace place_of(const GameWorld& world, const NpcDefinition& npc);
