#pragma once

#include <string>
#include <vector>

class GameWorld;

// Whoever has come down into the bunker behind a friend knows the way, too. Counts like a pass.
constexpr const char* BUNKER_SEEN = "bunker_gesehen";

// The home map's quests that lead to the map of this server. Whoever has done none of them doesn't know the way. Empty
// where everybody may go.
std::vector<std::string> ways_here(const GameWorld& world);
