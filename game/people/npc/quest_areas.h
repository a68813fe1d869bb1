#pragma once

#include "game/core/map_area.h"

#include <map>
#include <set>
#include <string>

class Node;
class QuestManager;

// The areas of the current map that have an id, by which quests name them. Of two equal ones the later counts.
using QuestAreas = std::map<std::string, MapArea>;
const QuestAreas& quest_areas(const Node& node);

// Where the own player's quests lead him, or keep him, at this moment.
std::set<std::string> wanted_areas(const QuestManager& quests);
