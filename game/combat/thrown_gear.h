#pragma once

#include "math/vector3.h"

class GameWorld;

// Server: what people throw and place becomes part of the world here, where it starts or lands.
class ThrownGear {
public:
    static constexpr int BY_ENEMY = -1; // instead of a thrower; names no player

    static void server_spawn_grenade(GameWorld& world, Vector3 origin, Vector3 velocity, float radius, int thrower);
};
