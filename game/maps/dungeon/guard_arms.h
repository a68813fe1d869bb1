#pragma once

#include "math/vector3.h"

class DungeonGuard;
class DungeonWorld;
class PlayerCharacter;
class Random;

// What a guard of the dungeon does to people: it shoots, throws and lays blasts.
class GuardArms {
public:
    GuardArms(DungeonGuard& guard, DungeonWorld& dungeon, Random& random);

    double fire_left = 0; // seconds until the next shot
    void shoot(PlayerCharacter& player);
    void throw_things(const PlayerCharacter* target, double seconds); // when it is time for them
    void throw_grenade(Vector3 hand, Vector3 at, float radius);
    void lay_blast(Vector3 at, float radius, int damage);

private:
    static Vector3 _lob(Vector3 from, Vector3 to); // at 45 degrees

    DungeonGuard& _guard;
    DungeonWorld& _dungeon;
    Random& _random;
    double _grenade_left = 6, _smoke_left = 14, _shock_left = 5; // seconds
};
