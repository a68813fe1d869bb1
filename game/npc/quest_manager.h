#pragma once

#include "game/npc/quest_npc.h"
#include "game/npc/quest_progress.h"
#include "net/wire_types.h"
#include "scene/signal.h"

#include <map>

class PlayerCharacter;
class QuestTracker;
class QuestWindow;
struct Caller;

// The server gives out quests, counts what is done for them and rewards it. Clients know their own player's standing:
// it makes the marks above heads, the dialog, and the list on the screen.
class QuestManager : public Node {
public:
    QuestManager();
    ~QuestManager() override;

    // --- Server
    void server_start(); // reads the map's NPCs and puts them into the world
    void adopt_npcs();   // knows the quests of those who stand there
    void server_enemy_killed(const std::vector<int>& hitters);
    // Or the same quest of another faction; also what this map doesn't know.
    bool server_quest_done(int peer, const std::string& quest) const;

    // --- Client: the own player's standing
    Signal<> states_changed;
    QuestState state_of(const std::string& quest) const;    // of a scheduled one that is open again: none
    bool client_quest_done(const std::string& quest) const; // or the same quest of another faction
    int count_of(const std::string& quest) const;
    const QuestDefinition* quest(const std::string& id) const;
    std::string npc_name(const std::string& id) const;
    bool is_available(const QuestDefinition& quest) const;
    std::string locked_hint(const QuestDefinition& quest) const; // why it can't be taken yet; empty: not worth a line
    std::vector<const QuestDefinition*> quests_at(const QuestNpc& npc) const; // given or taken back there
    std::vector<const QuestDefinition*> running() const;

    void accept(const QuestNpc& npc, const QuestDefinition& quest);
    void turn_in(const QuestNpc& npc, const QuestDefinition& quest);
    void abandon(const QuestDefinition& quest);
    void close_dialog();
    QuestNpc* npc_in_reach() const;

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;

    using Id = Text<64>;
    void request_talk(Caller caller, Id npc);
    void request_accept(Caller caller, Id npc, Id quest);
    void request_turn_in(Caller caller, Id npc, Id quest);
    void request_abandon(Caller caller, Id quest);
    void _sync_states(Record states);
    void _open_dialog(std::string npc);
    void _go_to_map(std::string map);

    // Server
    struct Run {
        PlayerCharacter& player;
        QuestProgress& progress;
        const QuestDefinition& quest;
    };
    QuestProgress* _progress(int peer);
    void _serve_passes();
    void _player_joined(int peer);
    void _player_left(int peer);
    PlayerCharacter* _who_reaches(int peer, const std::string& npc);
    bool _is_available(
        const PlayerCharacter& player, const QuestProgress& progress, const QuestDefinition& quest) const;
    void _count(int peer, const QuestDefinition& quest, int by);
    void _count_bag(int peer, const QuestDefinition& quest);
    void _complete(Run run);
    void _give(PlayerCharacter& player, const std::string& tokens, QuestProgress& progress);
    void _take(PlayerCharacter& player, const std::vector<std::string>& items, int most = 1 << 20);
    void _apply_rewards(PlayerCharacter& player, const QuestProgress& progress);
    void _tell(int peer);
    void _announce(const PlayerCharacter& player, const QuestDefinition& quest, const char* what);
    void _tell_script(const PlayerCharacter& player, const QuestDefinition& quest, const char* what);
    void _serve_loot();

    std::map<std::string, const QuestDefinition*> _quests; // of this map
    std::map<int, QuestProgress> _players;
    double _schedule_left = 5;

    // Client
    void _refresh_markers();
    QuestNpc::Marker _marker_for(const QuestNpc& npc) const;
    Record _states;
    Handle<QuestWindow> _window;
    QuestTracker* _tracker = nullptr;
};
