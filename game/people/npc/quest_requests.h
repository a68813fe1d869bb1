#pragma once

#include "net/wire_types.h"
#include "scene/node.h"

#include <map>

class PlayerCharacter;
class QuestManager;
class QuestMemories;
class QuestServer;
class ReadableSign;
struct Caller;
struct QuestDefinition;
struct QuestPlayer;

// What players ask of the people who give quests, and what comes of it, on the server. Refusals are silent unless the
// player can do something about them.
class QuestRequests : public Node {
public:
    QuestRequests(QuestServer& quests, QuestManager& manager, QuestMemories& memories);

    using Id = Text<64>;
    void request_talk(Caller caller, Id npc);
    void request_accept(Caller caller, Id npc, Id quest);
    void request_turn_in(Caller caller, Id npc, Id quest);
    void request_abandon(Caller caller, Id quest);
    void request_key_r(Caller caller);
    void request_sign_read(Caller caller, Id sign);

    void tell_newcomer(int peer);
    // Of some groups a player may choose only a few in one life.
    bool is_pick_blocked(const QuestPlayer& player, const QuestDefinition& quest) const;

private:
    PlayerCharacter* _who_reaches(int peer, const std::string& npc);
    const ReadableSign* _sign_before(int peer, const std::string& id);
    bool _is_available(const QuestPlayer& player, const QuestDefinition& quest) const;
    void _pick(QuestPlayer& player, const QuestDefinition& quest);
    void _replace_tools(QuestPlayer& player, const std::string& npc);
    void _notice_talk(QuestPlayer& player, const std::string& npc);
    void _complete(QuestPlayer& player, const QuestDefinition& quest);
    void _keep_for_ever(QuestPlayer& player, const QuestDefinition& quest);
    void _put_out_lights(const std::string& npc, double seconds);
    double _lights_left(const std::string& npc) const;

    QuestServer& _quests;
    QuestManager& _manager;
    QuestMemories& _memories;
    std::map<std::string, double> _lights_out; // by NPC: until when, in seconds of the tree
};
