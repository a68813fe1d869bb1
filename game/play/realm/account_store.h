#pragma once

#include "base/function.h"
#include "base/owned.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/realm/account_index.h"
#include "game/play/realm/account_leases.h"

#include <mutex>
#include <set>

// The realm's accounts: one JSON file each, in a folder that all servers of the realm write to.
//
// The files are the truth. Whoever changes an account does it with change(): from the newest file, under the realm's
// lock, so nobody's change is lost. A server that plays with a character owns that character alone, and only while it
// holds the account's lease.
//
// Everything here may wait for the disk or for another server, so the running game calls it on a worker. It may be
// called from any thread, and every Record that it hands out belongs to the caller.
class AccountStore {
public:
    struct Settings {
        std::string data_folder;
        std::string pepper{};   // of hashed addresses; without it nobody is found by address
        bool read_only = false; // a battleground only looks
        Andenken badges{};
    };
    explicit AccountStore(Settings settings); // reads all accounts

    bool is_read_only() const { return _settings.read_only; }
    static std::string folder(const std::string& data_folder) { return data_folder + "/realm/konten"; }
    static bool can_write(const std::string& data_folder); // tried out
    std::string file_of(const std::string& id) const { return _folder + '/' + id + ".json"; }

    // --- Finding -------------------------------------------------------------------------------

    // Of an id, "Name#1234", a name that only one has, or an address. Accounts that other servers made are found too.
    struct Found {
        std::string id;
        std::string problem{}; // for the player, when several have that name
    };
    Found resolve(std::string_view reference);
    Record load(const std::string& id) const; // empty when there is no such account
    std::vector<std::string> all_ids() const; // also of files that can't be read just now: they aren't gone
    int character_count() const;
    std::string email_hash(std::string_view address) const; // empty without a pepper

    void refresh(); // learns what other servers changed
    std::vector<std::string> ids_due_for_deletion() const;
    std::vector<std::string> ids_web_pending() const;

    // --- Changing ------------------------------------------------------------------------------

    // An edit works on the newest record and answers an empty text, or why nothing is to be changed.
    static constexpr const char* NOT_SAVED = "Konto konnte nicht gespeichert werden."; // the disk is full, for instance
    struct Changed {
        std::string problem{}; // empty: done, and stored
        Record account{};      // as it is now; empty when there is no such account
    };
    Changed change(const std::string& id, const Function<std::string(Record account)>& edit);
    // The same where names are given: they are compared with those of all accounts. Without an id an empty record
    // becomes a new account.
    using NamingEdit = Function<std::string(Record account, const AccountIndex& others)>;
    Changed change_names(const std::string& id, const NamingEdit& edit);
    bool remove(const std::string& id, const Function<bool(const Record& account)>& still_wanted = {});

    // --- Playing -------------------------------------------------------------------------------

    bool take(const std::string& id, const std::string& reason); // false: the server that has it was asked
    bool give_back(const std::string& id);                       // false: try again
    std::vector<AccountLeases::Wanted> wanted() const { return _leases->wanted(); }
    void show_life() const { _leases->show_life(); }

    enum SaveResult { SAVED, FAILED, NOT_OURS };      // failed: try again; not ours: another server has gone on with it
    using Characters = std::map<std::string, Record>; // one of each account
    // What lies about on a server's map and is in no character's bag any more.
    struct Street {
        std::string server; // its name, as part of a file's
        Array things;
    };
    // A server that dies over it has saved all of them or none, the street included.
    std::map<std::string, SaveResult> save_characters(const Characters& characters, const Street& street = {});
    Array things_on_street(const std::string& server) const;

    // --- For the web panel ---------------------------------------------------------------------

    struct News {
        std::set<std::string> changed, removed;
    };
    News take_news();
    void put_back(const News& news); // couldn't be told

private:
    FileLock _lock();
    Changed _store(Record account, std::string problem);
    Record _read(const std::string& id) const;
    bool _write(const Record& account);
    std::string _file_of_street(const std::string& server) const { return _folder + "/strasse_" + server; }
    bool _write_together(const Array& accounts, const Street& street);
    bool _finish_writing();
    void _convert_old_files();
    void _read_all();

    Settings _settings;
    std::string _realm, _folder;
    std::string _unfinished; // meant for several accounts; lies with them, so that every copy of the folder is whole
    Owned<AccountLeases> _leases;

    mutable std::mutex _mutex; // of what follows
    AccountIndex _index;
    std::set<std::string> _unreadable; // ids
    News _news;
};
