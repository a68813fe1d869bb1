#pragma once

#include "game/people/npc/quest_npc.h"

class QuestManager;
struct MapMark;

// Where quests lead the own player: the sign above somebody's head, and what the maps show.
QuestNpc::Marker marker_for(const QuestManager& quests, const QuestNpc& npc);
std::vector<MapMark> quest_marks(const QuestManager& quests);
