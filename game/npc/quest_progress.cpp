#include "game/npc/quest_progress.h"

#include "game/npc/quest_schedule.h"

#include <algorithm>

static constexpr const char* STATES[] = {"", "angenommen", "fertig", "abgegeben"};

QuestState QuestProgress::state(const std::string& quest) const
{
    const std::string text = record.text("q_" + quest);
    for (int i = 1; i < 4; ++i)
        if (text == STATES[i])
            return static_cast<QuestState>(i);
    return QuestState::NONE;
}

void QuestProgress::set_state(const std::string& quest, QuestState state)
{
    if (state == QuestState::NONE)
        record.remove("q_" + quest);
    else
        record.set("q_" + quest, STATES[static_cast<int>(state)]);
}

void QuestProgress::stamp(const std::string& quest, const char* event)
{
    record.set("q_" + quest + "_" + event, QuestSchedule::now_unix());
}

void QuestProgress::forget(const std::string& quest)
{
    for (const char* end : {"", "_kills", "_schritt", "_loot", "_t0"})
        record.remove("q_" + quest + end);
}

bool QuestProgress::has_found(const std::string& quest, const std::string& loot) const
{
    const std::vector<std::string> found = record.array("q_" + quest + "_loot").texts();
    return std::find(found.begin(), found.end(), loot) != found.end();
}

bool QuestProgress::find_loot(const std::string& quest, const std::string& loot)
{
    if (has_found(quest, loot))
        return false;
    record.make_array("q_" + quest + "_loot").append(loot);
    return true;
}

bool QuestProgress::is_open_again(const QuestDefinition& quest) const
{
    const int most = quest.schedule.whole("max_abschluesse");
    return quest.repeat == QuestRepeat::SCHEDULED && state(quest.id) == QuestState::DONE
        && (most <= 0 || record.whole("q_" + quest.id + "_total") < most)
        && QuestSchedule::is_open(quest.schedule, record["q_" + quest.id + "_done_at"].long_whole());
}

bool is_unlocked(const QuestDefinition& quest, int level, const Function<QuestState(const std::string&)>& state_of)
{
    auto is_done = [&](const std::string& other) { return state_of(other) == QuestState::DONE; };
    return level >= quest.least_level && std::all_of(quest.needs_all.begin(), quest.needs_all.end(), is_done)
        && (quest.needs_one.empty() || std::any_of(quest.needs_one.begin(), quest.needs_one.end(), is_done));
}
