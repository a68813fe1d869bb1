#pragma once

#include <string>

class PlayerCharacter;

// The lines in the middle of the own player's picture: how it stands and what it can do about that.
std::string player_message(const PlayerCharacter& player, bool touch);
