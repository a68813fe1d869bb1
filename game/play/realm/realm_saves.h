#pragma once

#include "game/play/realm/account_store.h"
#include "system/workers.h"

struct RealmPlayer;
class RealmSession;

// Brings what the players of this server own to the disk, and sees to it that one server of the realm at a time has an
// account.
class RealmSaves : public Node {
public:
    RealmSaves(RealmSession& realm, Owned<AccountStore> store);

    // Runs beside the main loop, in the order given: co_await the task that comes back.
    template<class Work>
    auto in_store(Work work)
    {
        return _files.run([store = _store.get(), work = std::move(work)]() mutable { return work(*store); });
    }

    // Waits until nobody else has the account, here or on another server; false when that takes too long.
    Task<bool> take(std::string account, std::string reason, double most_seconds);
    void give_back(const std::string& account, const Record& character = {}); // which is saved before

    void save_soon();
    // Who gave and who got, and what lies between them: in one write, so that nothing exists twice or no more.
    void save_traders();
    Array things_on_street(const std::string& server) const { return _store->things_on_street(server); }
    void finish(); // before the program ends

private:
    void frame(double seconds) override;
    void _save_changed();
    void _save(const std::vector<RealmPlayer*>& players, AccountStore::Street street = {});
    Task<> _answer_other_servers();
    Task<> _read_changed_accounts();

    RealmSession& _realm;
    Owned<AccountStore> _store;
    Workers& _files;
    std::set<std::string> _taken;      // accounts that somebody here works with, or that are still being saved
    AccountStore::Characters _unsaved; // of sessions that ended while the disk was full
    double _save_interval, _until_save, _until_look = 0, _until_reading = 0;
    bool _is_looking = false;
};
