#pragma once

#include "base/color.h"

#include <string>
#include <vector>

class ItemCatalog;
class Node;
class QuestManager;
struct QuestDefinition;

// Of the quest window, the book and the list on the screen.
namespace QuestColors {
inline constexpr Color TITLE{1, 0.84, 0.1}, TEXT{0.93, 0.9, 0.82}, DIM{0.7, 0.68, 0.62}, DONE{0.45, 1, 0.45},
    WARNING{1, 0.38, 0.3}, LOCK{1, 0.55, 0.55};
}

std::string goal_text(const QuestDefinition& quest, const ItemCatalog& items);         // "10 Enemies ausschalten"
std::string things_text(const ItemCatalog& items, const std::string& item, int count); // "2x Verband"
// From the second time on some quests pay less.
std::string reward_text(const QuestDefinition& quest, const Node& node, bool with_xp, bool is_again);
// Of a running quest: "Schritt 2/5: Zum Brunnen", "Fortschritt: 3/10", or in short "Enemies: 3/10".
std::string progress_text(const QuestManager& quests, const QuestDefinition& quest, bool is_short = false);
std::string wait_text(int seconds); // "2 Std 5 Min"
