#pragma once

#include "base/value.h"
#include "scene/signal.h"

struct QuestDefinition;
struct QuestPlayer;

// What a character remembers of every map: the quests it handed in, and what it lived to see. The server writes it into
// the stored character; the quest book shows it. Who has no character remembers nothing.
class QuestMemories : public Node {
public:
    QuestMemories();

    // Client: by key, with "titel", "text", "ort", "art", "t" (unix time) and "n" (how often).
    Record own;
    Signal<> changed;

    // Server
    void join(const QuestPlayer& player, const std::vector<const QuestDefinition*>& quests);
    void add_quest(int peer, const QuestDefinition& quest);
    void add_badge(int peer, const std::string& badge);
    // Once; or again and again, as for a personal best.
    void add_achievement(int peer, const std::string& id, const std::string& title, const std::string& text = "",
        bool is_updated = false);
    void check_night(double darkness);

private:
    void _sync_memories(Record memories);
    Record _store(int peer) const; // that of the character itself
    void _add(int peer, const std::string& key, const Record& memory, int times);
    void _send(int peer);
};
