#include "game/people/npc/quest_tally.h"

#include "base/letters.h"
#include "game/core/game_world.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/quest_loot.h"
#include "game/play/player/player_character.h"
#include "scene/tree.h"

#include <algorithm>

void QuestTally::_count(QuestPlayer& player, const QuestDefinition& quest, int by)
{
    const int count = std::clamp(player.progress.count(quest.id) + by, 0, quest.count);
    player.progress.set_count(quest.id, count);
    if (count >= quest.count)
        _quests.set_ready(player, quest);
}

void QuestTally::_count_all(QuestPlayer& player, QuestGoal goal)
{
    bool has_counted = false;
    for (const QuestDefinition* quest : _quests.quests())
        if (quest->goal == goal && player.progress.state(quest->id) == QuestState::ACTIVE) {
            _count(player, *quest, 1);
            has_counted = true;
        }
    if (has_counted)
        _quests.tell(player);
}

void QuestTally::enemy_killed(const std::vector<int>& hitters)
{
    for (int peer : hitters)
        if (QuestPlayer* player = _quests.player_of(peer)) {
            for (const auto& [quest, run] : _quests.in_steps(*player))
                ++run.kills;
            _count_all(*player, QuestGoal::KILLS);
        }
}

void QuestTally::red_house_escaped(int peer)
{
    if (QuestPlayer* player = _quests.player_of(peer))
        _count_all(*player, QuestGoal::RED_HOUSE);
}

// --- Things -------------------------------------------------------------------------------------

void QuestTally::serve_loot()
{
    QuestLoot& loot = tree().keep<QuestLoot>();
    loot.found = [this](int peer, const std::string& quests, const std::string& place, const std::string& item) {
        return _find(peer, quests, place, item);
    };
    loot.found_by_team = [this](int peer, const std::string& quests, const std::string& item) {
        return _find_for_team(peer, quests, item);
    };
    loot.picked = [this](int peer, const std::string& item, int count) {
        if (QuestPlayer* player = _quests.player_of(peer)) {
            for (const auto& [quest, run] : _quests.in_steps(*player))
                run.picked_up[item] += count;
        }
    };
    loot.bag_gained = [this](int peer, const std::string& item) {
        QuestPlayer* player = _quests.player_of(peer);
        bool has_changed = false;
        for (const QuestDefinition* quest : _quests.quests())
            has_changed |= player && quest->wants(item) && count_bag(*player, *quest);
        if (has_changed)
            _quests.tell(*player);
    };
}

void QuestTally::leave_world() { tree().keep<QuestLoot>() = {}; }

bool QuestTally::count_bag(QuestPlayer& player, const QuestDefinition& quest)
{
    const PlayerCharacter* figure = _quests.figure(player.peer);
    const PlayerInventory* bag = figure ? bag_of(*figure) : nullptr;
    if (!bag || quest.goal != QuestGoal::COLLECT || !quest.counts_bag
        || player.progress.state(quest.id) != QuestState::ACTIVE)
        return false;
    int carried = 0;
    for (const std::string& item : quest.items)
        carried += bag->count_item(item);
    const int by = std::min(carried, quest.count) - player.progress.count(quest.id);
    if (by != 0)
        _count(player, quest, by);
    return by != 0;
}

// The first of these quests for which the player collects such a thing.
const QuestDefinition* QuestTally::_collecting(
    int peer, const std::string& quests, const std::string& item, bool with_steps)
{
    const QuestPlayer* player = _quests.player_of(peer);
    for (const std::string& id : split_list(quests))
        if (const QuestDefinition* quest = _quests.quest(id); player && quest && quest->wants(item)
            && (quest->goal == QuestGoal::COLLECT || (with_steps && quest->goal == QuestGoal::STEPS))
            && player->progress.state(id) == QuestState::ACTIVE)
            return quest;
    return nullptr;
}

bool QuestTally::_find(int peer, const std::string& quests, const std::string& place, const std::string& item)
{
    const QuestDefinition* quest = _collecting(peer, quests, item, true);
    QuestPlayer* player = _quests.player_of(peer);
    if (!quest || !player->progress.find_loot(quest->id, place))
        return false;
    if (quest->goal == QuestGoal::COLLECT)
        _count(*player, *quest, 1);
    _quests.tell(*player);
    return true;
}

bool QuestTally::_find_for_team(int peer, const std::string& quests, const std::string& item)
{
    const PlayerCharacter* finder = _quests.figure(peer);
    if (!finder || !_collecting(peer, quests, item, false))
        return false;
    for (const PlayerCharacter& mate : all(ALL_PLAYERS))
        for (const std::string& id : split_list(quests))
            if (const QuestDefinition* own = _collecting(mate.peer_id, id, item, false);
                own && (mate.peer_id == peer || (mate.team == finder->team && own->is_team_quest))) {
                _count(*_quests.player_of(mate.peer_id), *own, 1);
                _quests.tell(*_quests.player_of(mate.peer_id));
            }
    return true;
}

// --- The shooting range -------------------------------------------------------------------------

void QuestTally::range_hit(int peer, int distance)
{
    if (QuestPlayer* player = _quests.player_of(peer)) {
        for (const auto& [quest, run] : _quests.in_steps(*player))
            ++run.hits[distance];
    }
}

static bool asks_for(const QuestStep* step, StepCondition::Kind kind)
{
    return step && std::any_of(step->wanted.begin(), step->wanted.end(), [&](const StepCondition& condition) {
        return condition.kind() == kind;
    });
}

void QuestTally::range_series(int peer, int distance, int points)
{
    QuestPlayer* player = _quests.player_of(peer);
    if (!player)
        return;
    bool is_in_vain = false;
    for (const auto& [quest, run] : _quests.in_steps(*player))
        if (distance > 0)
            run.series[distance] = std::max(run.series[distance], points);
        else
            is_in_vain |= asks_for(quest.step(player->progress.step(quest.id)), StepCondition::TARGET_SERIES);
    if (is_in_vain)
        _quests.figure(peer)->notice(
            "Diese Serie zählt nicht für die Quest: alle zehn Schüsse müssen auf Scheiben derselben Entfernung gehen.");
}

void QuestTally::range_cheat(int peer)
{
    QuestPlayer* player = _quests.player_of(peer);
    if (!player)
        return;
    bool begins_anew = false;
    for (const auto& [quest, run] : _quests.in_steps(*player)) {
        const bool is_for_marksmen = std::any_of(quest.steps.begin(), quest.steps.end(), [](const QuestStep& step) {
            return asks_for(&step, StepCondition::TARGET_HITS) || asks_for(&step, StepCondition::TARGET_SERIES);
        });
        if (!is_for_marksmen)
            continue;
        player->progress.begin_step(quest.id, 0);
        run = {};
        begins_anew = true;
    }
    if (!begins_anew)
        return;
    _quests.figure(peer)->notice(
        "Schüsse vor der Linie zählen nicht: deine Schützen-Quest beginnt von vorn.", "cat_penalty");
    _quests.tell(*player);
}
