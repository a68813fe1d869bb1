#pragma once

#include <string_view>

class PlayerCharacter;
class PlayerInventory;

// Things that a player gets, on the server: into the bag of a character; who has none has room for a few grenades,
// mines and the like.

PlayerInventory* bag_of(const PlayerCharacter& player);                       // nothing without a character
int give_item(PlayerCharacter& player, std::string_view item, int amount);    // how many found room
int give_supplies(PlayerCharacter& player, std::string_view art, int amount); // likewise; 0: he needs none
