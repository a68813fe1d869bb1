#pragma once

#include "game/play/realm/realm_player.h"
#include "game/play/realm/realm_saves.h"
#include "scene/signal.h"

class AccountAdmin;
class Admission;
class PlayerCharacter;
class RealmBags;
class RealmCharacters;
class RealmExperience;
class RealmLogin;
class RealmLooks;
class RealmMail;
class RealmTerms;
class WebLink;

// The account side of every game, the same nodes on all machines: on clients the way into a realm, on servers those who
// are logged in. It stays passive on servers without accounts.
class RealmSession : public Node {
public:
    RealmSession();
    static RealmSession& of(const Node& node); // of the world that the node is part of

    RealmLogin& login;           // logging in and out, passwords
    RealmTerms& terms;           // legal texts
    RealmCharacters& characters; // the list, and entering the world
    RealmMail& mail;             // new accounts and their addresses
    RealmLooks& looks;           // wardrobe and badges
    RealmExperience& experience; // points and levels
    RealmBags& bags;             // special maps, and what follows from map to map

    // --- Server --------------------------------------------------------------------------------

    bool can_keep_accounts() const; // else it has said why
    void server_start();            // reads them; session(node) says whether this is a realm or a battleground
    bool is_server_realm() const { return _saves; }

    // The character in play: change it in place, then mark it. Empty without one.
    Record char_of(int peer) const;
    void mark_dirty(int peer);
    void save_soon();
    // Something went from one to the other: a server that dies must not leave it with both, or with none.
    void traded(int giver, int taker);

    std::string account_name_of(int peer) const; // "Anna#4711"
    bool is_verified(int peer) const;
    void remember_strikes(PlayerCharacter& figure) const; // those of its account
    int gm_level(int peer) const;

    struct Online {
        std::string account, id, character;
        int peer, level;
    };
    std::vector<Online> online_list() const;

    // Who logged in, was refused, changed a password ...: peer, account, address, what happened.
    Signal<int, std::string, std::string, std::string> login_event;

    // --- For its parts (server) ------------------------------------------------------------------

    RealmPlayer* player(int peer) const;
    RealmPlayer* player(int peer, int number) const; // nothing when it is another session by now
    RealmPlayer* player_with(const std::string& account_id) const;
    const std::vector<Owned<RealmPlayer>>& players() const { return _players; } // in the order of their logins

    // Runs beside the main loop, in the order given: co_await the task that comes back.
    template<class Work>
    auto in_store(Work work)
    {
        return _saves->in_store(std::move(work));
    }
    std::string data_folder() const;
    Admission& admission() const;
    bool is_connected(int peer) const;
    void kick(int peer, const std::string& message); // if it is still there
    void tell_login(int peer, const std::string& account, const std::string& outcome);

    // Waits until nobody else has the account, here or on another server; false when that takes too long. Whoever got
    // it begins a session with it or releases it.
    Task<bool> take_account(std::string id, std::string reason, double most_seconds = 8)
    {
        return _saves->take(id, reason, most_seconds);
    }
    void release_account(const std::string& id) { _saves->give_back(id); }
    RealmPlayer& begin(int peer, const Record& account, const Record& info, bool by_token);
    void end(int peer); // saves what is to be saved, then lets other servers have the account
    void send_away(int peer, const std::string& reason);
    // The account as its file has it now, with the character in play as it is here.
    void refresh(RealmPlayer& player, const Record& account);
    Record stored_character(RealmPlayer& player, bool is_leaving = false) const; // as files hold it
    AccountStore::Street street() const;                                         // likewise

    WebLink* web = nullptr; // not on a battleground

private:
    void ready() override;
    void leave_world() override;

    void _prepare_test_user(AccountStore& store);
    void _peer_left(int peer);
    void _note_place(RealmPlayer& player) const;
    void _note_strikes(const RealmPlayer& player);
    void _put_back_things();

    RealmSaves* _saves = nullptr; // on servers with accounts
    struct Strikes {
        double count = 0, noted = 0;
    };
    std::map<std::string, Strikes> _strikes; // of the guard, by account, for as long as this server runs
    std::vector<Owned<RealmPlayer>> _players;
    int _next_number = 0;
};
