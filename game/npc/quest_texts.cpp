#include "game/npc/quest_texts.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/items/item_catalog.h"
#include "game/npc/quest_definition.h"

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
    case QuestGoal::TALK:
    case QuestGoal::STEPS: break;
    }
    return "Ansprechen";
}

std::string goal_short(const QuestDefinition& quest, const ItemCatalog& items)
{
    return quest.goal == QuestGoal::KILLS  ? "Enemies"
        : quest.goal == QuestGoal::COLLECT ? item_names(quest, items)
                                           : "Entkommen";
}

std::string reward_text(const QuestDefinition& quest, const ItemCatalog& items, bool with_xp)
{
    std::vector<std::string> parts;
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.reward))
        parts.push_back(token.is_magazine ? format("Magazin-Upgrade: %d Schuss", token.amount)
                : token.amount > 1        ? format("%dx %s", token.amount, items.item_name(token.item))
                                          : items.item_name(token.item));
    if (with_xp && quest.xp > 0)
        parts.push_back(format("%d XP", quest.xp));
    return joined(parts, ", ");
}
