#include "game/people/npc/quest_progress.h"

#include "base/letters.h"
#include "game/core/quest_schedule.h"

#include <algorithm>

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
    const std::vector<std::string> found = found_loot(quest).texts();
    return std::find(found.begin(), found.end(), loot) != found.end();
}

bool QuestProgress::find_loot(const std::string& quest, const std::string& loot)
{
    if (has_found(quest, loot))
        return false;
    record.make_array("q_" + quest + "_loot").append(loot);
    return true;
}

void QuestProgress::begin_step(const std::string& quest, int step)
{
    record.set("q_" + quest + "_schritt", step);
    record.set("q_" + quest + "_t0", QuestSchedule::now_unix());
}

double QuestProgress::step_age(const std::string& quest)
{
    const std::string key = "q_" + quest + "_t0";
    if (record[key].long_whole() <= 0)
        record.set(key, QuestSchedule::now_unix());
    return static_cast<double>(QuestSchedule::now_unix() - record[key].long_whole());
}

bool QuestProgress::has_ever_done(const std::string& quest) const
{
    return state(quest) == QuestState::DONE || handed_in_at(quest) > 0;
}

std::int64_t QuestProgress::handed_in_at(const std::string& quest) const
{
    return record["q_" + quest + "_abgegeben_at"].long_whole();
}

void QuestProgress::count_abandoned(const std::string& quest)
{
    const std::string key = "q_" + quest + "_abgebrochen";
    record.set(key, record.whole(key) + 1);
    stamp(quest, "abgebrochen_at");
}

int QuestProgress::owed(const std::string& quest, const std::string& item) const
{
    return record.record("q_" + quest + "_gibt").whole(item);
}

void QuestProgress::set_owed(const std::string& quest, const std::string& item, int count)
{
    record.make_record("q_" + quest + "_gibt").set(item, std::max(count, 0));
}

void QuestProgress::count_done(const QuestDefinition& quest)
{
    if (quest.repeat != QuestRepeat::SCHEDULED)
        return;
    record.set("q_" + quest.id + "_total", times_done(quest) + 1);
    stamp(quest.id, "done_at");
}

int QuestProgress::times_done(const QuestDefinition& quest) const
{
    return quest.repeat == QuestRepeat::SCHEDULED ? record.whole("q_" + quest.id + "_total") : 0;
}

bool QuestProgress::is_used_up(const QuestDefinition& quest) const
{
    return quest.most_times > 0 && times_done(quest) >= quest.most_times;
}

bool QuestProgress::is_open_again(const QuestDefinition& quest) const
{
    return quest.repeat == QuestRepeat::SCHEDULED && state(quest.id) == QuestState::DONE && !is_used_up(quest)
        && QuestSchedule::is_open(quest.schedule, record["q_" + quest.id + "_done_at"].long_whole());
}

std::vector<std::string> QuestProgress::gone_npcs() const { return split_list(record.text("npc_weg")); }

void QuestProgress::set_gone(const std::string& npc, bool is_gone)
{
    std::vector<std::string> gone = gone_npcs();
    std::erase(gone, npc);
    if (is_gone && !npc.empty())
        gone.push_back(npc);
    record.set("npc_weg", joined(gone, ","));
}

Record QuestProgress::bans() const
{
    Record bans;
    for (const auto& [shop, until] : record.record("hausverbote"))
        if (until.long_whole() > QuestSchedule::now_unix())
            bans.set(shop, until);
    return bans;
}

void QuestProgress::ban(const std::string& shop)
{
    Record bans = this->bans();
    bans.set(shop, QuestSchedule::next_midnight());
    record.set("hausverbote", bans);
}

bool QuestProgress::is_reserved(std::string_view quest)
{
    static constexpr std::string_view ENDS[] = {"_kills", "_schritt", "_loot", "_t0", "_gibt", "_total", "_done_at",
        "_angenommen_at", "_abgegeben_at", "_abgebrochen", "_abgebrochen_at"};
    return std::any_of(std::begin(ENDS), std::end(ENDS), [&](std::string_view end) { return quest.ends_with(end); });
}

bool is_unlocked(const QuestDefinition& quest, int level, const Function<QuestState(const std::string&)>& state_of)
{
    auto is_done = [&](const std::string& other) { return state_of(other) == QuestState::DONE; };
    return level >= quest.least_level && std::all_of(quest.needs_all.begin(), quest.needs_all.end(), is_done)
        && (quest.needs_one.empty() || std::any_of(quest.needs_one.begin(), quest.needs_one.end(), is_done));
}
