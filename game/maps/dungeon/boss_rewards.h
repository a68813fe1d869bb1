#pragma once

#include <vector>

class DungeonWorld;
class PlayerCharacter;

// Thanks, experience and loot for those who brought the end boss down.
void reward_for_boss(DungeonWorld& dungeon, const std::vector<PlayerCharacter*>& rewarded);
