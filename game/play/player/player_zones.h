#pragma once

#include "base/color.h"
#include "game/play/player/player_part.h"

// Where a player stands: protected from other players, or no longer because it shot first.
class PlayerZones : public PlayerPart {
public:
    explicit PlayerZones(PlayerCharacter& player);
    void ready() override;

    // Server
    void server_enter_pvp(double seconds);    // at least so long
    bool is_safe() const { return _is_safe; } // enemies look the other way
    void update(double seconds);
    void update_border(double seconds); // too long outside, and it is back at its spawn point

    void tell_owner(); // where others may hurt him, whenever that changes
    bool has_told() const { return _has_told; }

    Color plaque_color(const PlayerCharacter* viewer) const; // of the name above the head

private:
    void _return_from_border();

    double _pvp_left = 0;
    double _check_left = 0;
    double _border_level = 1; // how much of the time outside is left
    bool _is_safe = false;
    bool _has_arrived = false, _has_told = false;
    bool _told_zone = false, _told_cqb = false, _told_pvp = false; // to the owner
};
