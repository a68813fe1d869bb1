#pragma once

#include "math/vector3.h"

class Node;
class PlayerCharacter;

// In the dungeon blows may be critical, and who strikes reads how hard it was. On every other map nothing happens.
//
//     const DamageNumbers::Roll hit = DamageNumbers::roll(attacker, 20);
//     health -= hit.amount;
//     DamageNumbers::notify(attacker, place, hit);
class DamageNumbers {
public:
    struct Roll {
        int amount;
        bool is_critical = false;
    };
    static Roll roll(const PlayerCharacter* attacker, int amount);                    // server
    static void notify(PlayerCharacter* attacker, Vector3 place, const Roll& damage); // server: to its owner
    static void spawn(Node& world, Vector3 place, const Roll& damage);                // there
};
