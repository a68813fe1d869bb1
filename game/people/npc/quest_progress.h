#pragma once

#include "base/function.h"
#include "game/people/npc/quest_definition.h"

enum class QuestState { NONE, ACTIVE, READY, DONE, LAST = DONE };

// How far one player is. The record is the very one that the character keeps: "q_<id>" and what belongs to it.
class QuestProgress {
public:
    static constexpr const char* STATES[] = {"", "angenommen", "fertig", "abgegeben"}; // as they are stored

    explicit QuestProgress(Record record) : record(record) {}
    Record record;

    QuestState state(const std::string& quest) const;
    void set_state(const std::string& quest, QuestState state);
    int count(const std::string& quest) const { return record.whole("q_" + quest + "_kills"); }
    void set_count(const std::string& quest, int count) { record.set("q_" + quest + "_kills", count); }
    void stamp(const std::string& quest, const char* event); // when it happened
    void forget(const std::string& quest);                   // the run, not the history
    bool has_ever_done(const std::string& quest) const;
    std::int64_t handed_in_at(const std::string& quest) const; // unix time; 0: never
    void count_abandoned(const std::string& quest);

    // Quests in steps. Their number counts from 0 and ends with that of the steps.
    int step(const std::string& quest) const { return record.whole("q_" + quest + "_schritt"); }
    void begin_step(const std::string& quest, int step);
    double step_age(const std::string& quest); // seconds since it began, also while the player was away

    // Counts loot only once for each place where it lay.
    bool find_loot(const std::string& quest, const std::string& loot);
    Array found_loot(const std::string& quest) const { return record.array("q_" + quest + "_loot"); }
    bool has_found(const std::string& quest, const std::string& loot) const;
    void forget_loot(const std::string& quest) { record.remove("q_" + quest + "_loot"); }

    // What the quest was begun with and hasn't got back yet
    int owed(const std::string& quest, const std::string& item) const;
    void set_owed(const std::string& quest, const std::string& item, int count);
    void keeps_equipment(const std::string& quest) { record.remove("q_" + quest + "_gibt"); }

    // Scheduled quests
    void count_done(const QuestDefinition& quest);      // nothing with all others
    int times_done(const QuestDefinition& quest) const; // 0 of all others
    bool is_used_up(const QuestDefinition& quest) const;
    bool is_open_again(const QuestDefinition& quest) const;

    // People who have left, for this player only
    std::vector<std::string> gone_npcs() const;
    void set_gone(const std::string& npc, bool is_gone);

    // Shops that don't let the player in: until when, as unix time. Old bans are left out.
    Record bans() const;
    void ban(const std::string& shop); // until midnight

    // Such an id would be stored where another quest keeps its numbers.
    static bool is_reserved(std::string_view quest);
};

// Quests of 1862 count on every map, though only that one knows them.
inline bool is_foreign(std::string_view quest) { return quest.starts_with("zr_"); }

// Whether other quests and the level allow it. The server and the client's markers ask the same.
bool is_unlocked(const QuestDefinition& quest, int level, const Function<QuestState(const std::string&)>& state_of);
