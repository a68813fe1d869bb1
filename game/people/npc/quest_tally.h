#pragma once

#include "game/people/npc/quest_definition.h"
#include "scene/node.h"

class QuestServer;
struct QuestPlayer;

// Counts on the server what players do for their quests: others report it here.
class QuestTally : public Node {
public:
    explicit QuestTally(QuestServer& quests) : Node("Tally"), _quests(quests) {}

    void serve_loot();                                                 // from now on things that are picked up count
    bool count_bag(QuestPlayer& player, const QuestDefinition& quest); // true: that has changed it

    void enemy_killed(const std::vector<int>& hitters);
    void red_house_escaped(int peer);
    void range_hit(int peer, int distance);                // of the shooting range: whole metres
    void range_series(int peer, int distance, int points); // 0: at targets of several distances
    void range_cheat(int peer);                            // shot from before the line

private:
    void leave_world() override;
    const QuestDefinition* _collecting(int peer, const std::string& quests, const std::string& item, bool with_steps);
    bool _find(int peer, const std::string& quests, const std::string& place, const std::string& item);
    bool _find_for_team(int peer, const std::string& quests, const std::string& item);
    void _count(QuestPlayer& player, const QuestDefinition& quest, int by);
    void _count_all(QuestPlayer& player, QuestGoal goal);

    QuestServer& _quests;
};
