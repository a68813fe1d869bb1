#pragma once

#include "math/vector3.h"

#include <string>

class GameWorld;
class Node;
class PlayerCharacter;
struct LootPoint;

// Puts things down where players can get at them. Server only.

Node* spawn_loot(GameWorld& world, const LootPoint& point); // nothing, and a warning, without a free place
bool drop_item(PlayerCharacter& player, const std::string& item, int amount);         // before his feet
void spawn_item(GameWorld& world, const std::string& item, int amount, Vector3 near); // of quests and bosses
