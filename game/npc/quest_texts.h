#pragma once

#include <string>

class ItemCatalog;
struct QuestDefinition;

std::string goal_text(const QuestDefinition& quest, const ItemCatalog& items);  // "10 Enemies ausschalten"
std::string goal_short(const QuestDefinition& quest, const ItemCatalog& items); // "Enemies"
std::string reward_text(const QuestDefinition& quest, const ItemCatalog& items, bool with_xp);
