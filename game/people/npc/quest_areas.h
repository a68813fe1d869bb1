#pragma once

#include "game/core/map_area.h"

#include <map>
#include <string>
#include <vector>

class Node;
class QuestManager;

// The areas of the current map that have an id, by which quests name them. Of two equal ones the later counts.
using QuestAreas = std::map<std::string, MapArea>;
const QuestAreas& quest_areas(const Node& node);

// Where the own player's quests lead at this moment.
struct QuestGoalPlace {
    Vector3 point;
    std::string name; // of the quest
    std::string area; // or nothing: it is somebody or a sign
};
std::vector<QuestGoalPlace> quest_goal_places(const QuestManager& quests);
