#pragma once

#include "game/people/npc/quest_npc.h"
#include "game/people/npc/quest_progress.h"
#include "net/wire_types.h"
#include "scene/signal.h"

class PlayerCharacter;
class QuestMemories;
class QuestRequests;
class QuestServer;
class QuestWindow;
struct MapMark;
struct Use;

// Quests on every machine. What the server does with them is in its `server`. Clients know their own player's standing:
// it makes the marks above heads, the dialog, and the list on the screen.
class QuestManager : public Node {
public:
    QuestManager();
    ~QuestManager() override;

    QuestMemories& memories;
    QuestServer& server;

    // --- The own player's standing ---------------------------------------------------------------

    Signal<> states_changed;                             // also when night falls or candles go out
    QuestState state_of(const std::string& quest) const; // of a scheduled one that is open again: none
    QuestState raw_state_of(const std::string& quest) const;
    bool client_quest_done(const std::string& quest) const; // or the same quest of another faction
    int count_of(const std::string& quest) const { return _entry(quest).whole("n"); }
    int times_done(const std::string& quest) const { return _entry(quest).whole("g"); } // of scheduled ones
    bool has_taken_none() const; // nor done one; false until the server has told
    int step_of(const std::string& quest) const { return _entry(quest).whole("st"); }
    int wait_seconds(const std::string& quest) const; // until it is open again; -1: it doesn't wait
    double ban_seconds_left(const std::string& shop) const;
    bool lights_off(const std::string& npc) const;
    const std::vector<std::string>& blocked() const { return _blocked; } // by another choice of the same life

    // --- Quests and those who give them ----------------------------------------------------------

    const QuestDefinition* quest(const std::string& id) const;
    std::string npc_name(const std::string& id) const;
    std::string turn_in_names(const QuestDefinition& quest) const;
    bool is_available(const QuestDefinition& quest) const;
    std::string locked_hint(const QuestDefinition& quest) const; // why it can't be taken yet; empty: not worth a line
    bool shows_locked(const QuestDefinition& quest) const;       // though it can't be taken yet
    std::vector<const QuestDefinition*> quests_at(const QuestNpc& npc) const;   // given or taken back there
    std::vector<const QuestDefinition*> relevant_at(const QuestNpc& npc) const; // of these: what concerns the player
    std::vector<const QuestDefinition*> all_in(std::initializer_list<QuestState> states) const;
    const QuestStep* current_step(const QuestDefinition& quest) const; // of a running one
    QuestNpc* npc_in_reach() const;

    // --- The player's decisions ------------------------------------------------------------------

    void talk_to(const std::string& npc);
    void accept(const QuestNpc& npc, const QuestDefinition& quest);
    void turn_in(const QuestNpc& npc, const QuestDefinition& quest);
    void abandon(const QuestDefinition& quest);
    void sign_read(const std::string& sign);
    void close_dialog();

    Signal<double> festivity; // for so many seconds; a map may celebrate

private:
    friend QuestRequests;
    friend QuestServer;
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void leave_world() override;

    using Id = Text<64>;
    void _sync_standing(Record standing);
    void _sync_lights_out(Id npc, double seconds);
    void _open_dialog(Id npc);
    void _go_to_map(std::string map);
    void _fest(double seconds);

    Record _entry(const std::string& quest) const { return _states.record(quest); }
    void _refresh_markers();
    void _watch_time();
    void _show_gone(const Array& gone);
    std::string _time_block(const QuestDefinition& quest) const;
    static Use _use_for(const PlayerCharacter& player);

    Record _states, _bans;
    Record _lights_out; // by NPC: until when, in seconds of the tree
    std::vector<std::string> _blocked, _gone;
    double _told_at = 0;
    bool _is_known = false;
    std::vector<MapMark> _marks; // on all maps
    double _watch_left = 0, _marks_left = 0;
    std::string _watched; // what time changes, as it was last
    Handle<QuestWindow> _window;
};
