#pragma once

#include "game/people/npc/quest_progress.h"
#include "game/people/npc/quest_store.h"
#include "game/people/npc/step_rules.h"
#include "net/wire_types.h"
#include "scene/node.h"
#include "scene/signal.h"

class PlayerCharacter;
class QuestManager;
class QuestMemories;
class StepEngine;
struct Caller;

// What the server knows of one player's quests.
struct QuestPlayer {
    int peer;
    bool has_character; // which keeps the progress
    std::string key;    // else: in the store
    QuestProgress progress;
    std::map<std::string, StepRun> runs;                   // of quests in steps
    std::map<std::string, std::vector<std::string>> picks; // quests of a group taken in this life, the oldest first
    std::vector<std::string> open_again;                   // scheduled ones, as the player knows
};

// The server's half of the quests: it gives them out, counts what is done for them and rewards it. Nothing of it works
// before it has NPCs, as on a battleground.
class QuestServer : public Node {
public:
    QuestServer(QuestManager& quests, QuestMemories& memories);
    ~QuestServer() override;

    void start();      // reads the map's NPCs and puts them into the world
    void adopt_npcs(); // knows the quests of those who stand there

    // --- What others report --------------------------------------------------------------------

    void enemy_killed(const std::vector<int>& hitters);
    void red_house_escaped(int peer);
    void range_hit(int peer, int distance);                // of the shooting range: whole metres
    void range_series(int peer, int distance, int points); // 0: at targets of several distances
    void range_cheat(int peer);                            // shot from before the line
    void new_life(int peer);                               // in the dungeon
    void make_ready(int peer, const std::string& quest);   // even if it was never taken
    // Or the same quest of another faction; also what this map doesn't know.
    bool is_done(int peer, const std::string& quest) const;

    Signal<int, int> password_told; // of a blast door, to that peer

    // --- Game masters --------------------------------------------------------------------------

    void skip_step(int peer, const std::string& quest);
    void finish(int peer, const std::string& quest); // without a reward
    void reset(int peer, const std::string& quest);
    void clear_bans(int peer);

    // --- For the steps -------------------------------------------------------------------------

    const QuestDefinition* quest(const std::string& id) const;
    std::map<int, QuestPlayer>& players() { return _players; }
    const std::vector<const QuestDefinition*>& quests() const { return _quests; }
    PlayerCharacter* figure(int peer) const;
    void set_ready(QuestPlayer& player, const QuestDefinition& quest, const char* event = "fertig");
    void drop(QuestPlayer& player, const QuestDefinition& quest, const char* reason);
    void give(PlayerCharacter& figure, const std::string& item, int amount);
    void take(PlayerCharacter& figure, const std::vector<std::string>& items);
    void tell(QuestPlayer& player); // its client, after each change
    double darkness() const;
    void celebrate(int peer, double seconds);

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;

    using Id = Text<64>;
    void request_talk(Caller caller, Id npc);
    void request_accept(Caller caller, Id npc, Id quest);
    void request_turn_in(Caller caller, Id npc, Id quest);
    void request_abandon(Caller caller, Id quest);
    void request_key_r(Caller caller);
    void request_sign_read(Caller caller, Id sign);
    friend QuestManager;

    void _serve_passes();
    void _serve_loot();
    void _player_joined(int peer, const Record& info);
    void _player_left(int peer);
    void _begin_round(const std::string& id);
    void _refresh(QuestPlayer& player);
    QuestPlayer* _player(int peer);
    void _check_schedules();
    void _drop_out_of_season();

    PlayerCharacter* _who_reaches(int peer, const std::string& npc);
    bool _is_available(const QuestPlayer& player, const QuestDefinition& quest) const;
    bool _is_pick_blocked(const QuestPlayer& player, const QuestDefinition& quest) const;
    void _pick(QuestPlayer& player, const QuestDefinition& quest);
    void _replace_tools(QuestPlayer& player, const std::string& npc);
    void _notice_talk(QuestPlayer& player, const std::string& npc);
    Record _unlocked_clothes(int peer) const;
    int _missing_things(const PlayerCharacter& figure, const QuestDefinition& quest) const; // in the bag that it counts
    void _put_out_lights(const std::string& npc, double seconds);
    double _lights_left(const std::string& npc) const;

    void _count(QuestPlayer& player, const QuestDefinition& quest, int by);
    void _count_all(QuestPlayer& player, QuestGoal goal);
    void _count_bag(QuestPlayer& player, const QuestDefinition& quest);
    void _complete(QuestPlayer& player, const QuestDefinition& quest);
    void _reward(QuestPlayer& player, const std::string& tokens, int percent = 100);
    void _apply_rewards(const QuestPlayer& player);
    void _log(const QuestPlayer& player, const QuestDefinition& quest, const char* event);
    Record _states_of(const QuestPlayer& player) const;
    // Every quest in steps that the player runs.
    template<class Call>
    void _each_run(QuestPlayer& player, Call call)
    {
        for (const QuestDefinition* quest : _quests)
            if (quest->goal == QuestGoal::STEPS && player.progress.state(quest->id) == QuestState::ACTIVE)
                call(*quest, player.runs[quest->id]);
    }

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
    std::map<std::string, double> _lights_out; // by NPC: until when, in seconds of the tree
    double _schedule_left = 0;
};
