#pragma once

#include "base/function.h"
#include "game/npc/quest_definition.h"

enum class QuestState { NONE, ACTIVE, READY, DONE };

// How far one player is. The record is the very one that the character keeps: "q_<id>" and what belongs to it.
class QuestProgress {
public:
    explicit QuestProgress(Record record) : record(record) {}
    Record record;

    QuestState state(const std::string& quest) const;
    void set_state(const std::string& quest, QuestState state);
    int count(const std::string& quest) const { return record.whole("q_" + quest + "_kills"); }
    void set_count(const std::string& quest, int count) { record.set("q_" + quest + "_kills", count); }
    void stamp(const std::string& quest, const char* event); // when it happened
    void forget(const std::string& quest);                   // the run, not the history

    // Counts loot only once for each place where it lay.
    bool find_loot(const std::string& quest, const std::string& loot);
    bool has_found(const std::string& quest, const std::string& loot) const;

    // Scheduled quests
    bool is_open_again(const QuestDefinition& quest) const;
};

// Whether other quests and the level allow it. The server and the client's markers ask the same.
bool is_unlocked(const QuestDefinition& quest, int level, const Function<QuestState(const std::string&)>& state_of);
