#pragma once

#include "base/value.h"
#include "game/play/realm/account_store.h"
#include "scene/task.h"

class AccountAdmin;
class RealmSession;
class WebLink;

// What a realm server does for the web panel by itself. The home map's server does the realm's work: sends addresses
// that are still to be confirmed, carries out the panel's orders and commands, shows it the accounts, and deletes those
// that were never confirmed. Other maps only report who is on them.
class PanelSync : public Node {
public:
    PanelSync(RealmSession& realm, AccountAdmin& admin);

    // Done, so that the panel forgets it; else it comes again.
    Task<bool> apply_order(Record order);

private:
    void ready() override;
    void frame(double seconds) override;
    Task<> _sync();
    Task<> _expire();

    Task<> _send_results();
    Task<> _fetch_commands();
    Task<> _send_accounts();
    Task<> _send_realm_info();
    void _has_changed(const std::string& id, const std::string& kind, const Record& account); // by an order
    Task<bool> _remove_account(
        std::string id, std::string rufmark, std::string line, std::string kick_text, bool only_locked = false);
    Array _online() const;
    WebLink& _web() const;
    void _remember();

    RealmSession& _realm;
    AccountAdmin& _admin;
    std::string _state_file; // commands that ran, so that a restart doesn't run them again
    Array _taken;
    double _until_sync = 0, _until_expiry = 600;
    bool _is_syncing = false, _is_expiring = false;
    bool _all_accounts = true; // until the panel has seen each of them
    int _items_sent = -1;
};
