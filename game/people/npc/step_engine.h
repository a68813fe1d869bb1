#pragma once

#include "game/people/npc/step_rules.h"

class PlayerCharacter;
class QuestServer;
struct QuestDefinition;
struct QuestPlayer;

// Runs quests in steps, on the server: watches what players do in their current step, and does what the quest says at
// its end.
class StepEngine {
public:
    explicit StepEngine(QuestServer& server) : _server(server) {}

    void start(); // the map's people are there
    void update(double seconds);
    void finish_step(QuestPlayer& player, const QuestDefinition& quest, const std::vector<StepAction>& actions,
        StepRules::Outcome outcome);

    // Who isn't there for this player: sent away by a step, or not yet called by a quest.
    std::vector<std::string> gone_for(const QuestPlayer& player) const;

private:
    struct Arrival {
        std::string npc, quest;
    };
    StepView _view_of(const PlayerCharacter& figure) const;
    void _run(QuestPlayer& player, PlayerCharacter* figure, const QuestDefinition& running, const StepAction& action);
    void _keep(QuestPlayer& player); // at once
    Vector3 _place(const StepAction& action, const PlayerCharacter* figure) const;

    QuestServer& _server;
    std::vector<Arrival> _arrivals; // who comes after which quest
};
