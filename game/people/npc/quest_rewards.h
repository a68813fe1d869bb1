#pragma once

#include "game/people/npc/quest_definition.h"

class PlayerCharacter;
class QuestProgress;
struct StepAction;

// What quests give to players and take from them, on the server.

// How many found room; says so when not all did.
int quest_gives(PlayerCharacter& player, const std::string& item, int amount);
void quest_takes(PlayerCharacter& player, const std::vector<std::string>& items);
void take_collected(PlayerCharacter& player, const QuestDefinition& quest);
// Pays in Taler for things that find room in the bag.
bool can_buy(const PlayerCharacter& player, const QuestDefinition& quest);
// Of the reward, what will find no room in the bag when the quest has taken its own. At home; elsewhere nothing lies in
// it.
std::vector<QuestDefinition::Token> reward_without_room(
    const PlayerCharacter& player, const QuestDefinition& quest, int percent = 100);
// Of a quest that counts what lies in the bag: how much of it isn't there.
int missing_things(const PlayerCharacter& player, const QuestDefinition& quest);
// What the quest is begun with. Giving it up takes that back, as far as it is still there; the rest isn't given again.
void give_equipment(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest);
void take_equipment(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest);
// A step takes all of each thing; what the quest gave before is not owed any more.
void take_for_step(
    PlayerCharacter& player, QuestProgress& progress, const std::string& quest, const StepAction& action);
// Of things only so many percent.
void reward(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest, int percent);
void use_own_magazine(PlayerCharacter& player, const QuestProgress& progress); // the largest earned so far
// What finished quests let a character choose from, slot to items.
Record unlocked_clothes(const QuestProgress& progress, const std::vector<const QuestDefinition*>& quests);
