#pragma once

#include <string>

class PlayerCharacter;

// The lines in the middle of the own player's picture: how it stands and what it can do about that.
std::string player_message(const PlayerCharacter& player, bool touch);

// Down, of the own team and within reach of a helping hand.
const PlayerCharacter* nearest_down_mate(const PlayerCharacter& player);
