#pragma once

#include "game/play/items/loot_manager.h"

#include <array>
#include <optional>

class GameWorld;
class StreetPickup;
enum class PickupKind;
struct Vector3;

// What lies about while somebody plays: the map's loot and, on servers without a realm, supplies near the players and
// each team's packs. Server only.
class PickupSupply : public Node {
public:
    PickupSupply();

    int initial_health_pickups = 10, initial_ammo_pickups = 1, initial_grenade_pickups = 3; // at each team's spawn
    int minimum_health_pickups_nearby = 10, maximum_grenade_pickups_nearby = 5;
    double health_pickup_check_interval = 3, grenade_pickup_spawn_interval = 20; // seconds
    double health_pickup_radius = 40, grenade_pickup_radius = 40;
    double drone_pack_radius = 100, mine_pack_radius = 100, smoke_pack_radius = 50; // round the team's spawn
    double drone_pack_respawn = 600, mine_resupply_time = 600, smoke_respawn = 300;

    void server_start();                    // at once, so that an operator sees what is wrong with the map's loot
    const std::vector<LootPoint>& points(); // of the map
    void collected(const StreetPickup& pickup);
    void new_round(); // teams get new mines and smoke at once

private:
    using Timers = std::array<double, 4>; // one a team

    void ready() override;
    void frame(double seconds) override;
    void _begin();
    void _player_left(int peer);
    void _supply_players(double seconds);
    void _supply_teams(double seconds);
    int _near(PickupKind kind, Vector3 place, double radius) const;
    void _lay(PickupKind kind, int amount, Vector3 place);
    void _lay_pack(PickupKind kind, int amount, int team);

    LootManager& _loot;
    std::optional<std::vector<LootPoint>> _points; // once read
    bool _has_started = false;
    double _health_left = 0, _grenade_left = 0;
    int _next_health = 0, _next_grenade = 0; // where round the player
    Timers _drone_left{}, _mine_left{}, _smoke_left{};
};
