#pragma once

#include "game/play/items/player_inventory.h"

// The owner uses what lies there: each kind has a request of its own.
void use_item(PlayerInventory& inventory, PlayerInventory::Source source, int index);
