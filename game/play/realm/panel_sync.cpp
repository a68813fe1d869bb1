#include "game/play/realm/panel_sync.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "files/json.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/teams.h"
#include "game/play/items/item_catalog.h"
#include "game/play/realm/account_admin.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/account_snapshot.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/web_link.h"
#include "system/crypto.h"

static constexpr double SYNC_INTERVAL = 15, EXPIRY_INTERVAL = 600;
static constexpr std::size_t BATCH_BYTES = 400'000;
static constexpr int BATCH_ACCOUNTS = 200, REMEMBERED_COMMANDS = 5000;

PanelSync::PanelSync(RealmSession& realm, AccountAdmin& admin) : Node("PanelSync"), _realm(realm), _admin(admin) {}

WebLink& PanelSync::_web() const { return *_realm.web; }

void PanelSync::ready()
{
    _until_sync = map_profile(*this).is_home() ? SYNC_INTERVAL : 0;
    _state_file = _realm.data_folder() + "/realm/web_befehle.json";
    Record state = read_json(_state_file);
    _taken = state.make_array("genommen");
    for (const Record& result : state.array("ergebnisse").records())
        _admin.web_results.push_back(
            {result["id"].long_whole(), result.text("status") == "ok", result.text("meldung")});
    for (const Value& id : state.array("offen"))
        _admin.web_results.push_back({id.long_whole(), false,
            "Der Server wurde waehrenddessen neu gestartet. Bitte nachsehen, ob es geschehen ist."});
    _admin.web_command_done.connect(*this, &PanelSync::_remember);
}

static Array results_of(const AccountAdmin& admin)
{
    Array results;
    for (const AccountAdmin::WebResult& result : admin.web_results)
        results.append(
            Record{{"id", result.id}, {"status", result.is_done ? "ok" : "fehler"}, {"meldung", result.message}});
    return results;
}

void PanelSync::_remember()
{
    Array open;
    for (std::int64_t id : _admin.open_web_commands())
        open.append(id);
    write_file(_state_file, to_json(Record{{"genommen", _taken}, {"offen", open}, {"ergebnisse", results_of(_admin)}}));
}

void PanelSync::frame(double seconds)
{
    _until_sync -= seconds;
    if (_until_sync <= 0 && !_is_syncing) {
        _until_sync = SYNC_INTERVAL;
        _sync();
    }
    _until_expiry -= seconds;
    if (_until_expiry <= 0 && !_is_expiring) {
        _until_expiry = EXPIRY_INTERVAL;
        _expire();
    }
}

// Each step waits for the one before

Task<> PanelSync::_sync()
{
    _is_syncing = true;
    if (!map_profile(*this).is_home()) {
        if (_web().is_enabled) {
            Task<> reporting = _send_realm_info();
            co_await reporting;
        }
        _is_syncing = false;
        co_return;
    }
    Task<std::vector<std::string>> looking = _realm.in_store([](AccountStore& store) {
        store.refresh();
        return store.ids_web_pending();
    });
    std::vector<std::string> pending = co_await looking;
    if (!_web().is_enabled) {
        _is_syncing = false;
        co_return;
    }
    for (std::string id : pending) {
        Task<std::string> registering = _realm.mail.web_register(id);
        std::string code = co_await registering;
        if (code == "netz")
            break; // the others wouldn't get through either
    }
    Task<WebLink::Answer> fetching = _web().call_api("abholen");
    WebLink::Answer answer = co_await fetching;
    if (answer.is_ok) {
        Array done;
        for (Record order : answer.data.array("auftraege").records()) {
            Task<bool> applying = apply_order(order);
            bool is_done = co_await applying;
            if (is_done)
                done.append(order["id"].long_whole());
        }
        if (done.size() > 0) {
            Record ids{{"ids", done}};
            Task<WebLink::Answer> telling = _web().call_api("quittieren", ids);
            co_await telling;
        }
    } else if (!answer.is_unreachable)
        warn("Realm: Webseite lehnt die Abfrage ab (%s).", one_line(answer.data.text("fehler", "?")));
    if (_web().is_admin_enabled) {
        Task<> results = _send_results();
        co_await results;
        Task<> commands = _fetch_commands();
        co_await commands;
        Task<> accounts = _send_accounts();
        co_await accounts;
        Task<> info = _send_realm_info();
        co_await info;
    }
    _is_syncing = false;
}

// Orders of the panel

Task<bool> PanelSync::_remove_account(
    std::string id, std::string rufmark, std::string line, std::string kick_text, bool only_locked)
{
    Task<bool> taking = _realm.take_account(id, kick_text);
    bool is_free = co_await taking;
    if (!is_free)
        co_return false;
    Task<bool> removing = _realm.in_store([id, only_locked](AccountStore& store) {
        return store.remove(id, [only_locked](const Record& newest) {
            return !only_locked || AccountRules::is_locked(newest); // it may have been confirmed meanwhile
        });
    });
    bool is_removed = co_await removing;
    _realm.release_account(id);
    if (is_removed)
        print("%s", fill(line, {rufmark}));
    co_return is_removed;
}

using AccountEdit = Function<std::string(Record newest)>;

// What an order changes in an account; nothing when it has been overtaken.
static AccountEdit edit_of(const std::string& kind, const Record& data, const Record& account)
{
    const bool is_verified = AccountRules::is_verified(account), has_email = AccountRules::has_email(account);
    const std::string hash = data.text("email_hash");
    if (kind == "bestaetigt" && !hash.empty() && !(is_verified && has_email))
        return [hash](Record newest) -> std::string {
            AccountLogin::mark_verified(newest, hash);
            return "";
        };
    if (kind == "mailwechsel" && !hash.empty() && is_verified && has_email)
        return [hash](Record newest) -> std::string {
            if (!is_hex(hash, 64))
                return "Ungueltiger E-Mail-Hash.";
            newest.set("email_hash", hash);
            return "";
        };
    if (kind == "passwort")
        return [salt = data.text("salt"), secret = data.text("hash"), rounds = data.whole("rounds")](
                   Record newest) { return AccountLogin::set_password_hash(newest, salt, secret, rounds); };
    return {};
}

Task<bool> PanelSync::apply_order(Record order)
{
    const std::string id = order.text("konto_id"), kind = order.text("art");
    const Record data = order.record("daten");
    Task<Record> loading = _realm.in_store([id](AccountStore& store) { return store.load(id); });
    Record account = co_await loading;
    if (account.is_empty())
        co_return true;
    const std::string rufmark = AccountRules::rufmark(account);
    const bool is_verified = AccountRules::is_verified(account);
    const bool is_owner = is_verified && same_secret(data.text("email_hash"), account.text("email_hash"));
    if ((kind == "passwort" || kind == "konto_loeschen") && !is_owner) {
        warn("Realm: %s fuer %s passt nicht zur Adresse des Kontos, verworfen.",
            kind == "passwort" ? "Passwort-Auftrag" : "Loesch-Auftrag", rufmark);
        co_return true;
    }
    if (kind == "konto_loeschen" || (kind == "loeschen" && !is_verified)) {
        Task<bool> removing = is_owner
            ? _remove_account(id, rufmark, "Realm: Konto %s geloescht (Wunsch des Inhabers per Mail-Link).",
                "Dein Konto wird auf deinen Wunsch gelöscht.")
            : _remove_account(id, rufmark, "Realm: Konto %s geloescht (Wunsch des Mail-Inhabers).",
                "Dein Konto wurde gelöscht (die E-Mail-Adresse gehört jemand anderem).");
        bool is_done = co_await removing;
        co_return is_done;
    }
    AccountEdit edit = edit_of(kind, data, account);
    if (!edit)
        co_return true;
    auto change = [id, edit = std::move(edit)](AccountStore& store) mutable { return store.change(id, edit); };
    Task<AccountStore::Changed> changing = _realm.in_store(std::move(change));
    AccountStore::Changed changed = co_await changing;
    if (changed.problem == AccountStore::NOT_SAVED)
        co_return false; // the panel tells it again
    if (changed.problem.empty())
        _has_changed(id, kind, changed.account);
    else
        warn("Realm: %s fuer %s verworfen (%s).", kind == "mailwechsel" ? "E-Mail-Wechsel" : "Passwort-Auftrag",
            rufmark, changed.problem);
    co_return true;
}

void PanelSync::_has_changed(const std::string& id, const std::string& kind, const Record& account)
{
    RealmPlayer* player = _realm.player_with(id);
    const std::string rufmark = AccountRules::rufmark(account);
    if (kind == "passwort") {
        print("Realm: Passwort von %s ueber die Webseite geaendert.", rufmark);
        _realm.login_event(player ? player->peer : 0, rufmark, "-", "Passwort per Mail-Link geaendert");
        if (player)
            _realm.kick(player->peer, "Dein Passwort wurde geändert. Bitte melde dich mit dem neuen Passwort neu an.");
        return;
    }
    if (kind == "bestaetigt")
        print("Realm: E-Mail bestaetigt: %s", rufmark);
    else
        print("Realm: E-Mail-Adresse von %s geaendert (Admin-Panel, bestaetigt).", rufmark);
    if (player)
        _realm.refresh(*player, account);
}

// Accounts that were never confirmed

Task<> PanelSync::_expire()
{
    _is_expiring = true;
    for (const RealmSession::Online& online : _realm.online_list())
        if (RealmPlayer* player = _realm.player(online.peer); player && AccountRules::is_locked(player->account))
            _realm.kick(online.peer,
                "Dein Konto ist gesperrt, weil die E-Mail-Adresse nicht bestätigt wurde. Bitte melde dich neu an, um "
                "eine neue Bestätigungsmail zu bekommen.");
    Task<std::vector<std::string>> looking = _realm.in_store([](AccountStore& store) {
        store.refresh(); // it may have been confirmed on another server meanwhile
        return store.ids_due_for_deletion();
    });
    std::vector<std::string> due = co_await looking;
    for (std::string id : due) {
        Task<Record> loading = _realm.in_store([id](AccountStore& store) { return store.load(id); });
        Record account = co_await loading;
        if (account.is_empty() || !AccountRules::is_locked(account))
            continue;
        Task<bool> removing = _remove_account(id, AccountRules::rufmark(account),
            "Realm: Konto %s geloescht (E-Mail nicht bestaetigt, 30 Tage um).",
            "Dein Konto wurde gelöscht, weil die E-Mail-Adresse nicht bestätigt wurde.", true);
        co_await removing;
    }
    _is_expiring = false;
}

// The panel's administration page

Task<> PanelSync::_send_results()
{
    std::size_t count = _admin.web_results.size();
    if (count == 0)
        co_return;
    Record message{{"ergebnisse", results_of(_admin)}};
    Task<WebLink::Answer> sending = _web().call_api("admin_ergebnis", message);
    WebLink::Answer answer = co_await sending;
    if (answer.is_ok)
        _admin.web_results.erase(
            _admin.web_results.begin(), _admin.web_results.begin() + static_cast<std::ptrdiff_t>(count));
    _remember();
}

Task<> PanelSync::_fetch_commands()
{
    Task<WebLink::Answer> fetching = _web().call_api("admin_abholen");
    WebLink::Answer answer = co_await fetching;
    if (!answer.is_ok)
        co_return;
    for (const Record& command : answer.data.array("befehle").records()) {
        const std::int64_t id = command["id"].long_whole();
        std::vector<std::string> fields;
        for (const Value& field : command.array("befehl"))
            fields.push_back(one_line(field.text()));
        bool is_known = false;
        for (const Value& taken : _taken)
            is_known |= taken.long_whole() == id;
        if (id <= 0 || is_known || fields.size() < 2)
            continue;
        // Written down before it runs: a command that runs twice gives things twice.
        _taken.append(id);
        while (_taken.size() > REMEMBERED_COMMANDS)
            _taken.remove(0);
        _admin.add_web(id, fields);
        _remember();
    }
}

Task<> PanelSync::_send_accounts()
{
    struct Batch {
        Array accounts{};
        AccountStore::News news{};
        Array all_ids{};
    };
    bool is_full = _all_accounts;
    Task<AccountStore::News> looking = _realm.in_store([is_full](AccountStore& store) {
        AccountStore::News news = store.take_news();
        for (const std::string& id : is_full ? store.all_ids() : std::vector<std::string>())
            news.changed.insert(id);
        return news;
    });
    AccountStore::News left = co_await looking;
    while (!left.changed.empty() || !left.removed.empty() || is_full) {
        // As many as fit into one message.
        auto pack = [left, is_full](AccountStore& store) {
            Batch batch;
            std::size_t bytes = 0;
            for (const std::string& id : left.changed) {
                if (bytes >= BATCH_BYTES || batch.accounts.size() >= BATCH_ACCOUNTS)
                    break;
                batch.news.changed.insert(id);
                if (Record account = store.load(id); !account.is_empty()) {
                    Record snapshot = account_snapshot(account);
                    bytes += to_json(snapshot).size();
                    batch.accounts.append(snapshot);
                }
            }
            if (batch.news.changed.size() == left.changed.size()) {
                batch.news.removed = left.removed;
                for (const std::string& id : is_full ? store.all_ids() : std::vector<std::string>())
                    batch.all_ids.append(id);
            }
            return batch;
        };
        Task<Batch> packing = _realm.in_store(pack);
        Batch batch = co_await packing;
        for (int i = 0; i < batch.accounts.size(); ++i) // whoever plays here has changed since his file was written
            if (const RealmPlayer* player = _realm.player_with(batch.accounts[i].record().text("id")))
                batch.accounts.set(i, account_snapshot(player->account));
        bool is_last = batch.news.changed.size() == left.changed.size();
        Array removed;
        for (const std::string& id : batch.news.removed)
            removed.append(id);
        Record message{{"konten", batch.accounts}, {"entfernt", removed}};
        if (is_last && is_full)
            message.set("alle_ids", batch.all_ids);
        Task<WebLink::Answer> sending = _web().call_api("konten_stand", message);
        WebLink::Answer answer = co_await sending;
        if (!answer.is_ok) {
            _realm.in_store([left](AccountStore& store) { store.put_back(left); });
            co_return;
        }
        for (const std::string& id : batch.news.changed)
            left.changed.erase(id);
        if (is_last)
            break;
    }
    _all_accounts = false;
}

Array PanelSync::_online() const
{
    Array list;
    for (const RealmSession::Online& player : _realm.online_list())
        list.append(Record{{"konto_id", player.id}, {"rufmark", player.account}, {"charakter", player.character},
            {"level", player.level}, {"klasse", ""}});
    return list;
}

Task<> PanelSync::_send_realm_info()
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    int item_count = items.size();
    bool has_new_items = map_profile(*this).is_home() && item_count != _items_sent;
    Record message{
        {"server", map_profile(*this).current}, {"online", _online()}, {"version", NetConfig::game_version()}};
    if (has_new_items) {
        Array factions, levels;
        for (const char* name : Teams::NAMES)
            factions.append(name);
        for (const char* name : GmMode::NAMES)
            levels.append(name);
        message.set("items", item_list(items));
        message.set("meta",
            Record{{"fraktionen", factions}, {"stufen", levels}, {"tasche", CharacterRecord::BAG_SIZE},
                {"leiste", CharacterRecord::BAR_SIZE}});
    }
    Task<WebLink::Answer> sending = _web().call_api("realm_info", message);
    WebLink::Answer answer = co_await sending;
    if (answer.is_ok && has_new_items)
        _items_sent = item_count;
}
