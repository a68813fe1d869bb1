#pragma once

#include "game/play/realm/account_store.h"
#include "game/play/realm/realm_player.h"
#include "scene/signal.h"
#include "system/workers.h"

#include <set>

class AccountAdmin;
class Admission;
class LegalTexts;
class RealmBags;
class RealmCharacters;
class RealmExperience;
class RealmLogin;
class RealmLooks;
class RealmMail;
class WebLink;

// The account side of every game, the same nodes on all machines: on clients the way into a realm, on servers those who
// are logged in. It stays passive on servers without accounts.
class RealmSession : public Node {
public:
    RealmSession();
    static RealmSession& of(const Node& node); // of the world that the node is part of

    RealmLogin& login;           // logging in and out, passwords, legal texts
    RealmCharacters& characters; // the list, and entering the world
    RealmMail& mail;             // new accounts and their addresses
    RealmLooks& looks;           // wardrobe and badges
    RealmExperience& experience; // points and levels
    RealmBags& bags;             // special maps, and what follows from map to map

    // --- Server --------------------------------------------------------------------------------

    bool server_start(); // false, with a word why: it can't keep accounts. Else it reads them; session(node) says
                         // whether this is a realm or a battleground
    bool is_server_realm() const { return static_cast<bool>(_store); }

    // The character in play: change it in place, then mark it. Empty without one.
    Record char_of(int peer) const;
    void mark_dirty(int peer);
    // Something went from one to another: a server that dies must not leave it with both.
    void save_soon();
    void save_soon_without(int giver); // before whoever gets it

    std::string account_name_of(int peer) const; // "Anna#4711"
    bool is_verified(int peer) const;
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

    // Runs beside the main loop, in the order given: co_await the task that comes back.
    template<class Work>
    auto in_store(Work work)
    {
        return _files->run([store = _store.get(), work = std::move(work)]() mutable { return work(*store); });
    }
    const std::string& data_folder() const { return _data_folder; }
    Admission& admission() const;
    bool is_connected(int peer) const;
    void kick(int peer, const std::string& message); // if it is still there
    void tell_login(int peer, const std::string& account, const std::string& outcome);

    // Waits until nobody else has the account, here or on another server; false when that takes too long. Whoever got
    // it begins a session with it or releases it.
    Task<bool> take_account(std::string id, std::string reason, double most_seconds = 8);
    void release_account(const std::string& id);
    RealmPlayer& begin(int peer, const Record& account, const Record& info, bool by_token);
    void end(int peer); // saves what is to be saved, then lets other servers have the account
    // The account as its file has it now, with the character in play as it is here.
    void refresh(RealmPlayer& player, const Record& account);

    LegalTexts* legal_texts = nullptr; // servers only
    WebLink* web = nullptr;            // not on a battleground

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;

    void _prepare_test_user();
    void _peer_left(int peer);
    void _save(RealmPlayer& player);
    void _save_changed();
    void _save_and_give_back(std::string account, Record character);
    Task<> _answer_other_servers();
    Task<> _read_changed_accounts();
    Record _stored_form(const RealmPlayer& player) const;
    void _note_place(RealmPlayer& player);

    std::string _data_folder;
    Owned<AccountStore> _store;
    Workers* _files = nullptr;
    std::vector<Owned<RealmPlayer>> _players; // in the order of their logins
    std::set<std::string> _taken;             // accounts that somebody here works with, or that are still being saved
    int _unsaved = 0;                         // of those: sessions that ended while the disk was full
    int _next_number = 0;
    double _save_interval = 30, _until_save = 0, _until_look = 0, _until_reading = 0;
    bool _is_looking = false;
};
