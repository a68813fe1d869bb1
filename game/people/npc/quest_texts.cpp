#include "game/people/npc/quest_texts.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/item_catalog.h"

static std::string item_names(const QuestDefinition& quest, const ItemCatalog& items)
{
    std::vector<std::string> names;
    for (const std::string& item : quest.items)
        names.push_back(items.item_name(item));
    return joined(names, ", ");
}

std::string goal_text(const QuestDefinition& quest, const ItemCatalog& items)
{
    switch (quest.goal) {
    case QuestGoal::KILLS: return format("%d Enemies ausschalten", quest.count);
    case QuestGoal::COLLECT:
        return quest.items.size() > 1 ? format("Einsammeln: %s", item_names(quest, items))
                                      : format("%d x %s einsammeln", quest.count, item_names(quest, items));
    case QuestGoal::RED_HOUSE:
        return "Ins Obergeschoss-Fenster des roten Hauses leuchten und dem Enemy entkommen, bis er umdreht";
    case QuestGoal::TALK: return quest.is_done_by_talking() ? "Ansprechen" : "Kerze herausdrehen";
    case QuestGoal::STEPS: break;
    }
    std::vector<std::string> titles;
    for (const QuestStep& step : quest.steps)
        titles.push_back(step.title);
    return joined(titles, " > ");
}

static std::string goal_short(const QuestDefinition& quest, const ItemCatalog& items)
{
    return quest.goal == QuestGoal::KILLS  ? "Enemies"
        : quest.goal == QuestGoal::COLLECT ? item_names(quest, items)
                                           : "Entkommen";
}

std::string progress_text(const QuestManager& quests, const QuestDefinition& quest, bool is_short)
{
    if (const QuestStep* step = quests.current_step(quest))
        return format("Schritt %d/%d: %s", quests.step_of(quest.id) + 1, quest.steps.size(), step->title);
    const std::string what = is_short ? goal_short(quest, ItemCatalog::of(quests)) : "Fortschritt";
    return format("%s: %d/%d", what, quests.count_of(quest.id), quest.count);
}

std::string things_text(const ItemCatalog& items, const std::string& item, int count)
{
    return count > 1 ? format("%dx %s", count, items.item_name(item)) : items.item_name(item);
}

std::string reward_text(const QuestDefinition& quest, const Node& node, bool with_xp, bool is_again)
{
    const ItemCatalog& items = ItemCatalog::of(node);
    std::vector<std::string> parts;
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.reward))
        if (token.is_magazine)
            parts.push_back(format("Magazin-Upgrade: %d Schuss", token.amount));
        else if (const int amount = is_again ? token.amount * quest.later_items / 100 : token.amount; amount > 0)
            parts.push_back(things_text(items, token.item, amount));
    if (const int xp = is_again ? quest.xp * quest.later_xp / 100 : quest.xp; with_xp && xp > 0)
        parts.push_back(format("%d XP", xp));
    return joined(parts, ", ");
}

std::string wait_text(int seconds)
{
    return seconds >= 86400 ? format("%d Tg %d Std", seconds / 86400, seconds % 86400 / 3600)
        : seconds >= 3600   ? format("%d Std %d Min", seconds / 3600, seconds % 3600 / 60)
        : seconds >= 60     ? format("%d Min", seconds / 60)
                            : format("%d Sek", seconds);
}
