#pragma once

#include "base/function.h"

#include <string>

// What quests make of things that are picked up; `quests` names some, separated by commas. Set by the quests: without
// them nobody wants their loot. Kept by the tree.
struct QuestLoot {
    Function<bool(const std::string& quests, const std::string& loot)> wants; // the own player, who hasn't found it yet

    // Server. True: it counted.
    Function<bool(int peer, const std::string& quests, const std::string& item)> found_by_team;
    Function<bool(int peer, const std::string& quests, const std::string& loot, const std::string& item)> found;
    Function<void(int peer, const std::string& item, int count)> picked;
    Function<void(int peer, const std::string& item)> bag_gained; // from wherever
};
