#pragma once

#include "game/play/items/player_inventory.h"

struct PlayerStateRecord;

// What stands against using an item now, in words for the player; empty: nothing. Bar, bag and server ask the same.
// Only the owner's machine knows his breath.
std::string why_not(const ItemType& type, const PlayerStateRecord& state, std::string_view map, double stamina = 0);
std::string why_not(const PlayerCharacter& player, const ItemType& type, double stamina = 0); // as it stands here

// The owner learns it at once.
bool is_refused(const PlayerInventory& inventory, const ItemType& type);
void use_item(PlayerInventory& inventory, PlayerInventory::Source source, int index);
