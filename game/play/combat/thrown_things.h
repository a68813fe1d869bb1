#pragma once

#include "game/core/item_kinds.h"
#include "math/vector3.h"

#include <string>

class GameWorld;
class PlayerCharacter;
struct ItemType;

// What flies out of a player's hand, by kind.
struct Throwable {
    struct Throw {
        GameWorld& world;
        Vector3 origin, direction;
        int thrower;
        const ItemType& type; // of several of a kind
    };
    ItemKind kind;
    const char* event;           // for the operator's script; empty: it hears of none
    bool (*spawn)(const Throw&); // server; false: it can't be thrown
    double pause = 0;            // until the next one; 0: one is used up

    static const Throwable* find(ItemKind kind);
};

// Server: what people throw and place becomes part of the world here, where it starts or lands.
class ThrownThings {
public:
    static constexpr int BY_ENEMY = -1; // instead of a thrower; names no player
    static constexpr float SOCKS_RANGE = 10, GLOWSTICK_RANGE = 12;

    static void server_spawn_grenade(GameWorld& world, Vector3 origin, Vector3 velocity, float radius, int thrower);
    static void server_spawn_smoke(GameWorld& world, Vector3 origin, Vector3 velocity, int thrower);
    static void server_spawn_jammer(
        GameWorld& world, Vector3 origin, Vector3 velocity, int thrower, const std::string& jams, double seconds);
    static void server_spawn_socks(GameWorld& world, Vector3 origin, Vector3 direction, int thrower);
    static void server_spawn_glowstick(GameWorld& world, Vector3 origin, Vector3 direction, int thrower,
        double seconds_left, double seconds_used, int team);
    static void server_place_mine(GameWorld& world, const PlayerCharacter& owner, Vector3 point, float yaw);
    static void server_launch_antidrone(GameWorld& world, const PlayerCharacter& owner, int target);
    static void server_spawn_heal_circle(
        GameWorld& world, Vector3 centre, int owner, double radius, double healing_per_second, double seconds);
};
