#pragma once

#include "base/value.h"
#include "scene/signal.h"

#include <array>

class GameWorld;
class RemoteCalls;
class ServerHooks;
struct Caller;
enum class DeathMode;

// The server's door: who may play, in which faction and place, and what happens when somebody leaves. On clients it
// hears why they were refused.
class Admission : public Node {
public:
    Admission();

    // --- For those who keep something for each player (server) -----------------------------------

    // Others add what every machine must know to build the figure.
    Signal<int, Record&> describing_player;
    Signal<int, const Record&> player_joined; // its figure stands; with the info it came with
    Signal<int> player_left;                  // its figure still stands, if it ever had one

    // --- For the login ---------------------------------------------------------------------------

    void begins_login(int peer);                                  // which may take longer than idlers are borne
    void let_in(int peer);                                        // logged in: from now on it sees the world
    std::string join_problem(int peer, const Record& info) const; // why this login is refused, or nothing
    void server_realm_enter(int peer, const Record& info);        // with the character it has chosen
    static std::string allowed_figure(const std::string& figure);
    void kick_peer(int peer, const std::string& message);
    std::string peer_address(int peer) const;

    // --- Who is here -----------------------------------------------------------------------------

    std::array<int, 4> team_counts() const; // people only
    int real_player_count() const;
    int active_player_count() const; // server-run players too

    // A player that the server runs; nothing when this isn't the server. `extra` replaces keys of its record.
    Node* server_add_ghost(int team, int id, const std::string& ghost_name, int level, const Record& extra = {});
    void server_add_player(int peer, const Record& info);

    // Client of an open server, which has no accounts: name, figure, team and uniform.
    void join_open_server(Record info);

    void fx_global_sound(const std::string& id); // to_all(): everybody hears it, wherever he stands

    // --- Rules -----------------------------------------------------------------------------------

    static constexpr int FIRST_GHOST_SLOT = 8;
    static std::string clean_name(const std::string& name);
    // The wanted faction if it has room, else -1; without a wish the one with the fewest people.
    static int choose_team(int wanted, const std::array<int, 4>& counts);
    static int lowest_free(std::vector<int> taken, int from);

private:
    struct Place { // of a player in its faction
        Handle<Node> figure;
        int id, team, slot, color;
        std::string name;
        bool is_ghost() const { return id < 0; }
    };

    void ready() override;
    void _register_player(Caller caller, const Record& info);
    void _apply_settings(bool friendly_fire, DeathMode death_mode);
    void _server_version(const std::string& version);
    void _rejected(const std::string& message);

    ServerHooks& _hooks() const;
    std::string _open_join_problem(int peer, const Record& info) const;
    void _reject(int peer, const std::string& message);
    void _greet(int peer);
    void _peer_connected(int peer);
    void _peer_left(int peer);
    Place _free_place(int id, int team) const;
    std::vector<Place> _present() const;

    static const RemoteCalls CALLS;
    std::vector<Place> _places;
    std::vector<int> _strangers; // connected, not logged in
};
