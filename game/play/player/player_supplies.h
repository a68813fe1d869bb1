#pragma once

#include "game/core/item_kinds.h"
#include "game/play/player/player_part.h"

// Grenades, mines and the like that a player carries, on the server. With an account the bag counts; else these
// numbers do.
class PlayerSupplies : public PlayerPart {
public:
    explicit PlayerSupplies(PlayerCharacter& player);

    static constexpr int MAX_GRENADES = 100, MAX_MINES = 5, MAX_SMOKE_GRENADES = 1;

    void add_grenades(int amount);
    int take_mines(int offered); // how many found room
    void give_drone();
    void give_ammo(int amount);                            // for the rifle
    int left(int slot) const;                              // pieces that can be thrown now, on every machine
    void consume(ItemKind kind, std::string_view id = {}); // after an accepted throw
    void reset_for_new_life();
    void server_inventory_changed(); // the bag is something else now: its counts are shown to all
};
