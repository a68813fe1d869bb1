#pragma once

#include "game/people/npc/quest_progress.h"
#include "game/people/npc/step_rules.h"

// What the server knows of one player's quests.
struct QuestPlayer {
    int peer;
    bool has_character; // which keeps the progress
    std::string key;    // else: in the store
    QuestProgress progress;
    std::map<std::string, StepRun> runs;                   // of quests in steps
    std::map<std::string, std::vector<std::string>> picks; // quests of a group taken in this life, the oldest first
    std::vector<std::string> open_again;                   // scheduled ones, as the player knows
};
