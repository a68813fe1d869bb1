#pragma once

#include "math/vector3.h"

#include <string>

class GameWorld;
class Node;
class PlayerCharacter;
struct LootPoint;

// Puts things down where players can get at them. Server only.

Node* spawn_loot(GameWorld& world, const LootPoint& point); // nothing, and a warning, without a free place
bool drop_item(PlayerCharacter& player, const std::string& item, int amount); // before his feet
// Lay there already, thrown away by somebody who has gone, before the server was started anew.
void put_back_item(GameWorld& world, const std::string& item, int amount, Vector3 place, double seconds);
void spawn_item(GameWorld& world, const std::string& item, int amount, Vector3 near); // of quests and bosses
