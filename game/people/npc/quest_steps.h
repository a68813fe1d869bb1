#pragma once

#include "game/people/npc/step_conditions.h"

#include <string>
#include <vector>

// What a quest in steps is made of, as its file tells it. What is missing there has its default here.

struct StepAction {
    enum Kind {
        // Where it goes on; only the first of these counts.
        NEXT,
        READY,
        BACK, // to the first step
        GO_TO,
        FAIL,
        LAST_FLOW = FAIL,

        NOTICE,
        SOUND,
        GIVE_ITEM,
        SPAWN_ITEM,
        SPAWN_ENEMIES,
        TAKE_ITEMS,
        BAN,
        START_QUEST,
        DROP_QUEST,
        HIDE_NPC,
        SHOW_NPC,
        FESTIVITY,
        NOTHING, // of an unknown name
    } kind
        = NOTHING;
    std::string text, sound, item, area, shop, quest, npc, enemy, model;
    std::vector<std::string> items;
    int count = 1; // or the step's number, from 1
    double distance = 0, seconds = 0;

    static StepAction read(const Record& record);
    bool is_flow() const { return kind <= LAST_FLOW; }
};

struct QuestStep {
    std::string title;
    bool any_is_enough = false;
    std::vector<StepCondition> wanted, failing; // one of the failing ones is enough
    std::vector<StepAction> then, otherwise;
    double time_limit = 0; // seconds; 0: none
    std::string glitter;   // a field of sparkles that shows the way

    static QuestStep read(const Record& record, int number);
    // Names that aren't in the vocabulary, for those who write quests.
    static std::vector<std::string> unknown_names(const Record& record);
};
