#pragma once

#include "game/play/player/player_part.h"
#include "math/vector3.h"

#include <map>
#include <string>

struct ItemType;

// Gear that gives a power for a while and then needs a pause: halo, cloak, medkit, camera drone. The server keeps all
// times; pauses follow the character, not its figure.
class PlayerPowers : public PlayerPart {
public:
    explicit PlayerPowers(PlayerCharacter& player);

    // Server. False: it can't be used now, and the item stays.
    bool server_use(const ItemType& item); // each kind in its own way:
    bool server_bandage(const ItemType& item);
    bool server_energy_bar(const ItemType& item);
    bool server_halo(const ItemType& item);
    bool is_under_halo() const { return _is_under_halo; } // his own or that of a mate beside him
    bool server_cloak_start(const ItemType& item);
    bool server_use_medkit(const ItemType& item);
    void server_cloak_end(const std::string& reason = "");
    void end_cloak_pause();
    void uncover(); // a shot shows where the cloaked one stands
    void update(double seconds);

    // The owner's machine
    void drone_docked();
    void break_cloak(); // by running

    Vector3 map_point() const; // where maps show the player

private:
    void ready() override;
    void _drone_docked();
    void _cloak_break_request();
    void _apply_energy_bar();
    void _update_drone(double seconds);
    void _finish_dock();
    void _update_halo(double seconds);
    void _update_cloak(double seconds);
    bool _may_use() const;
    void _store_cloak_pause(double until);

    double _cloak_until = 0; // unix: end of the pause
    double _cloak_end = 0;   // unix
    bool _is_under_halo = false;
    double _cloak_pause = 600, _cloak_shot_left = 0;
    double _last_break = -1;
};

// By character name, as unix time. They last as long as the server runs. Kept by the tree.
struct GearPauses {
    std::map<std::string, double> halo, medkit;
};
