#pragma once

#include "game/people/npc/quest_player.h"
#include "game/people/npc/quest_store.h"
#include "scene/node.h"
#include "scene/signal.h"

class PlayerCharacter;
class QuestManager;
class QuestMemories;
class QuestRequests;
class QuestTally;
class StepEngine;

// The server's half of the quests: it knows what every player has taken on and done. Nothing of it works before it has
// NPCs, as on a battleground.
class QuestServer : public Node {
public:
    QuestServer(QuestManager& quests, QuestMemories& memories);
    ~QuestServer() override;

    void start();      // puts the map's NPCs into the world
    void adopt_npcs(); // knows the quests of those who stand there

    QuestRequests& requests; // players talk to people
    QuestTally& tally;       // others report what players did

    void new_life(int peer);                             // in the dungeon
    void make_ready(int peer, const std::string& quest); // even if it was never taken
    // Or the same quest of another faction; also what this map doesn't know.
    bool is_done(int peer, const std::string& quest) const;

    Signal<int, int> password_told;     // of a blast door, to that peer
    Signal<int, std::string> handed_in; // by that peer: a quest

    // --- Game masters --------------------------------------------------------------------------

    void skip_step(int peer, const std::string& quest);
    void finish(int peer, const std::string& quest); // without a reward
    void reset(int peer, const std::string& quest);
    void clear_bans(int peer);

    // --- For its parts -------------------------------------------------------------------------

    struct RunInSteps {
        const QuestDefinition& quest;
        StepRun& run;
    };
    const QuestDefinition* quest(const std::string& id) const;
    const std::vector<const QuestDefinition*>& quests() const { return _quests; }
    std::map<int, QuestPlayer>& players() { return _players; }
    QuestPlayer* player_of(int peer);
    PlayerCharacter* figure(int peer) const;
    std::vector<RunInSteps> in_steps(QuestPlayer& player);              // the quests in steps that he runs
    std::vector<std::string> gone_for(const QuestPlayer& player) const; // people
    void set_ready(QuestPlayer& player, const QuestDefinition& quest, const char* event = "fertig");
    void drop(QuestPlayer& player, const QuestDefinition& quest, const char* reason);
    void log(const QuestPlayer& player, const QuestDefinition& quest, const char* event); // others may read it
    void keep(const QuestPlayer& player);                                                 // its progress is stored soon
    void tell(QuestPlayer& player); // its client, after each change; and keeps it
    void save();
    double darkness() const;
    void celebrate(int peer, double seconds);

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;

    void _serve_passes();
    void _player_joined(int peer, const Record& info);
    void _player_left(int peer);
    void _begin_round(const std::string& id);
    void _refresh(QuestPlayer& player);
    void _check_schedules();
    void _drop_out_of_season();
    Record _states_of(const QuestPlayer& player) const;
    void _send_standing(const QuestPlayer& player);

    QuestManager& _manager;
    QuestMemories& _memories;
    Owned<StepEngine> _steps;
    QuestStore _store;
    bool _has_started = false;
    bool _keeps_rounds = false;                  // progress outlives a team's round
    std::string _round;                          // that began here last
    std::vector<const QuestDefinition*> _quests; // of this map, in the order of its files
    std::map<std::string, const QuestDefinition*> _by_id;
    std::map<int, QuestPlayer> _players;
    double _schedule_left = 0;
};
