#pragma once

#include "math/vector3.h"

#include <initializer_list>

class Node;
class PlayerCharacter;

// Hurts all that it reaches without a wall between: players, their drones, enemies, mines.
struct Explosion {
    Vector3 place;
    float radius;
    int damage; // to enemies and people of the world
    int player_damage;
    PlayerCharacter* attacker = nullptr;
    int attacker_team = -1;
    bool forced = false; // hurts the own team whatever the rules say
    bool is_by_enemy = false;

    void go_off(const Node& world) const; // server

private:
    bool _reaches(const Node& world, Vector3 target, std::initializer_list<float> heights) const;
};
