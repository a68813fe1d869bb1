#pragma once

#include "base/function.h"
#include "base/value.h"

#include <string>
#include <vector>

class PlayerCharacter;

// One quest may exist once for each faction: "lampen" for Blau, "lampen_rt", "lampen_gb" and "lampen_gn" for the
// others. Whoever changes sides goes on with the variant of the new one. Kept by the tree; empty where there are no
// quests.
struct QuestFamilies {
    static constexpr const char* SUFFIXES[] = {"", "_rt", "_gb", "_gn"}; // by faction
    static std::string without_suffix(std::string quest);                // for those who don't know the map's quests

    std::vector<std::string> known; // the quests of this map, in their order

    std::string family_of(std::string_view quest) const;
    int faction_of(std::string_view quest) const;
    std::string variant_for(std::string_view family, int faction) const;  // empty when there is none
    int migrate(Record progress, int from_faction, int to_faction) const; // how many quests moved

private:
    bool _is_known(std::string_view quest) const;
};

// Has that player finished the quest, or its variant of another faction? Set by the map's quests and kept by the tree;
// answers on the server, and for this program's own player.
struct QuestsDone {
    Function<bool(const PlayerCharacter& player, const std::string& quest)> has_done;
};
