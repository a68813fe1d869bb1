#pragma once

#include "math/vector3.h"

class GameWorld;
class NpcSeats;
class Record;
struct NpcDefinition;

struct NpcPlace {
    Vector3 place;
    float yaw = 0;
};

// Where an NPC stands, as its file says: metres from an anchor, on the ground found there, facing a direction, an
// angle or another anchor.
NpcPlace place_of(const GameWorld& world, const NpcDefinition& npc);
// On a bench beside that place. What was found is written into the file's sections, for everybody's eyes: the height of
// the seat, or that there is none.
NpcPlace seat_of(const GameWorld& world, const NpcDefinition& npc, NpcSeats& seats, Record& sections);
