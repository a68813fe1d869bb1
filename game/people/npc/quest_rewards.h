#pragma once

#include "base/value.h"

class PlayerCharacter;
class QuestProgress;
struct QuestDefinition;

// What quests give to players and take from them, on the server.

void quest_gives(PlayerCharacter& player, const std::string& item, int amount); // says so when it finds no room
void quest_takes(PlayerCharacter& player, const std::vector<std::string>& items);
void take_collected(PlayerCharacter& player, const QuestDefinition& quest);
// Of a quest that counts what lies in the bag: how much of it isn't there.
int missing_things(const PlayerCharacter& player, const QuestDefinition& quest);
// Things and magazines, as a quest's file lists them; of things only so many percent.
void reward(PlayerCharacter& player, QuestProgress& progress, const std::string& tokens, int percent = 100);
void use_own_magazine(PlayerCharacter& player, const QuestProgress& progress); // the largest earned so far
// What finished quests let a character choose from, slot to items.
Record unlocked_clothes(const QuestProgress& progress, const std::vector<const QuestDefinition*>& quests);
