#pragma once

#include "math/vector3.h"
#include "scene/node.h"

class PlayerCharacter;

struct Blast {
    int damage;
    PlayerCharacter* thrower = nullptr; // none when it has left
    bool is_by_enemy = false;
};

// What an explosion hurts, besides players: enemies, people of the world, mines. It joins BLAST_TARGETS.
class BlastTarget {
public:
    virtual void take_blast(const Blast& blast) = 0; // server
    virtual Vector3 blast_place() const = 0;
    virtual float blast_height() const { return 1; } // above the place: what must be in plain sight

protected:
    ~BlastTarget() = default;
};

inline const Group<Node> BLAST_TARGETS{"blast_targets"};
