#include "game/play/realm/realm_login.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/load_timer.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/player_identity.h"
#include "game/core/session.h"
#include "game/core/start_settings.h"
#include "game/play/items/item_catalog.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/realm_terms.h"
#include "game/play/realm/saved_logins.h"
#include "game/play/session/admission.h"
#include "game/play/session/leaving.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/sync_lists.h"
#include "net/remote_calls.h"
#include "net/udp_socket.h"
#include "scene/tree.h"

#include <numeric>

static constexpr double LOGIN_TIMEOUT = 15, REGISTER_TIMEOUT = 60; // a new account waits for the web panel
static constexpr int MAX_FAILED_LOGINS = 8, MAX_PASSWORD_TRIES = 5;
static constexpr double LOCK_TIME = 300;

// Long texts travel here, so all of it shares the lane that holds nothing else up; its own order stays.
const RemoteCalls RealmLogin::CALLS = {
    {"_battleground_mode", &RealmLogin::_battleground_mode, SERVER, {.delivery = BULK}},
    {"_forget_login", &RealmLogin::_forget_login, SERVER}, // a refusal ends the connection right behind it
    {"_login_ok", &RealmLogin::_login_ok, SERVER, {.delivery = BULK}},
    {"_map", &RealmLogin::_map, SERVER, {.delivery = BULK}},
    {"_password_result", &RealmLogin::_password_result, SERVER, {.delivery = BULK}},
    {"_reset_required", &RealmLogin::_reset_required, SERVER, {.delivery = BULK}},
    {"request_login", &RealmLogin::request_login, ANYONE, {.most_per_second = 2}},
    {"request_logout", &RealmLogin::request_logout, ANYONE, {.most_per_second = 2}},
    {"request_set_password", &RealmLogin::request_set_password, ANYONE, {.most_per_second = 2}},
};

RealmLogin::RealmLogin(RealmSession& realm) : Node("Login"), _realm(realm) { answers(CALLS); }

// Client

void RealmLogin::client_login(const LoginSettings& settings)
{
    _realm_name = settings.realm_name();
    _remembers = settings.remember;
    _keeps_saved = settings.is_handover;
    _waiting = settings.register_account ? REGISTER_TIMEOUT : LOGIN_TIMEOUT;
    SavedLogins::Saved saved = SavedLogins::find(_realm_name);
    _used_token = settings.password.empty() && !saved.token.empty() && same_ignoring_case(saved.user, settings.user);
    // One record, so that a server of another age still understands it well enough to say what is wrong.
    LoadTimer::mark(*this, "Anmeldung wird vorbereitet");
    const std::string signature = sync_signature();
    LoadTimer::mark(*this, "Listen-Signatur berechnet");
    to_server(&RealmLogin::request_login,
        Record{{"user", settings.user}, {"password", settings.password}, {"register", settings.register_account},
            {"key", PlayerIdentity::key(*this)}, {"device", PlayerIdentity::device_hash()},
            {"version", NetConfig::game_version()}, {"sync", signature}, {"remember", settings.remember},
            {"logout_all", settings.logout_all}, {"token", _used_token ? saved.token : ""}, {"email", settings.email}});
}

void RealmLogin::client_set_password(const std::string& old_password, const std::string& new_password)
{
    _new_password = new_password;
    to_server(&RealmLogin::request_set_password, old_password, new_password);
}

void RealmLogin::_take_new_password()
{
    if (!_new_password.empty())
        journey(*this).home.password = std::exchange(_new_password, "");
}

void RealmLogin::client_logout()
{
    if (std::string token = SavedLogins::find(_realm_name).token; !token.empty() && network().is_online())
        to_server(&RealmLogin::request_logout, token);
    SavedLogins::forget(_realm_name);
}

void RealmLogin::frame(double seconds)
{
    if (_waiting < 0)
        return;
    _waiting -= seconds;
    if (_waiting >= 0)
        return;
    session(*this).last_message
        = "Der Realm antwortet nicht auf die Anmeldung. Läuft dort eine ältere Serverversion ohne Login?";
    return_to_menu(*this);
}

void RealmLogin::_battleground_mode() { session(*this).battleground = true; }

void RealmLogin::_map(Text<64> name) { is_on_map(name); }

void RealmLogin::_login_ok(
    const std::string& account, const Array& characters, const Record& items, const std::string& token)
{
    _take_new_password(); // after a one-time password
    _waiting = -1;
    Session& mode = session(*this);
    mode.realm = !mode.battleground;
    ItemCatalog::of(*this).take(items);
    ItemCatalog::of(*this).context = gear_context(map_profile(*this).current, mode.battleground);
    if (!token.empty())
        SavedLogins::save(_realm_name, account, token);
    else if (!_remembers && !_used_token && !_keeps_saved
        && same_ignoring_case(SavedLogins::find(_realm_name).user, account))
        SavedLogins::forget(_realm_name);
    logged_in(account, characters);
}

void RealmLogin::_reset_required(const std::string& account)
{
    _waiting = -1;
    password_reset_required(account);
}

void RealmLogin::_password_result(bool is_done, const std::string& text)
{
    if (is_done)
        _take_new_password();
    password_result(is_done, text);
}

void RealmLogin::_forget_login() { SavedLogins::forget(_realm_name); }

// Server: logging in

void RealmLogin::request_login(Caller caller, const Record& login) { _log_in(caller.peer, login); }

int RealmLogin::Failures::count() const
{
    return std::accumulate(tries.begin(), tries.end(), 0, [](int sum, const auto& row) { return sum + row.second; });
}

// That doesn't need the account; empty: none.
std::string RealmLogin::_problem_with(int peer, const Record& login) const
{
    const auto failed = _failures.find(household_of(_realm.admission().peer_address(peer)));
    if (failed != _failures.end() && failed->second.count() >= MAX_FAILED_LOGINS && unix_time() < failed->second.until)
        return "Zu viele Fehlversuche. Bitte in ein paar Minuten nochmal.";
    // All that a server's script learns: no password, no address.
    Record info{{"name", login.text("user")}};
    for (const char* key : {"key", "device", "version", "sync"})
        info.set(key, login.text(key));
    const std::string problem = _realm.admission().join_problem(peer, info);
    return !problem.empty() ? problem
        : login.flag("register") && session(*this).battleground
        ? "Neue Konten bitte im Realm (Open World) registrieren."
        : "";
}

static bool is_by_token(const Record& login)
{
    return login.text("password").empty() && !login.text("token").empty() && !login.flag("register");
}

Task<> RealmLogin::_log_in(int peer, Record login)
{
    if (!_realm.is_server_realm()) {
        _realm.kick(peer, "Dieser Server ist kein Realm. Bitte über \"Offline\" beitreten.");
        co_return;
    }
    if (_realm.player(peer) || _busy.count(peer) || login.size() > 16)
        co_return;
    _busy.insert(peer);
    _realm.admission().begins_login(peer);
    struct Ready {
        std::set<int>& busy;
        int peer;
        ~Ready() { busy.erase(peer); }
    } ready{_busy, peer};

    Task<std::string> identifying = _identify(peer, login);
    const std::string id = co_await identifying;
    if (id.empty())
        co_return;
    Task<bool> taking = _realm.take_account(id, "Dein Konto wurde an einem anderen Gerät angemeldet.");
    bool is_taken = co_await taking;
    if (!is_taken) {
        _realm.kick(peer, "Dein Konto wird noch gespeichert. Bitte gleich noch einmal versuchen.");
        co_return;
    }
    Task<Record> loading = _realm.in_store([id](AccountStore& store) { return store.load(id); });
    Record account = co_await loading;
    std::string refusal;
    if (session(*this).battleground && !AccountRules::is_verified(account))
        refusal = "Für den Battleground bitte zuerst im Realm (Open World) die E-Mail-Adresse bestätigen.";
    else if (session(*this).battleground && account.flag("reset_pending"))
        refusal
            = "Dein Passwort wurde zurückgesetzt. Bitte zuerst im Realm (Open World) anmelden und ein neues wählen.";
    if (!_realm.is_connected(peer) || account.is_empty() || !refusal.empty()) {
        _realm.release_account(id);
        _realm.kick(peer, refusal);
        co_return;
    }
    const bool by_token = is_by_token(login);
    login.remove("password"); // not kept longer than needed
    login.remove("token");
    RealmPlayer& player = _realm.begin(peer, account, login, by_token);
    _realm.admission().let_in(peer);
    if (player.must_choose_password()) {
        std::string rufmark = AccountRules::rufmark(account);
        _realm.tell_login(peer, rufmark, "Einmalpasswort, neues Passwort noetig");
        to_peer(peer, &RealmLogin::_reset_required, rufmark);
        co_return;
    }
    _complete(peer, player.number, std::string(trimmed(login.text("email"))));
}

Task<std::string> RealmLogin::_identify(int peer, Record login)
{
    if (std::string problem = _problem_with(peer, login); !problem.empty()) {
        _realm.kick(peer, problem);
        co_return "";
    }
    std::string user = login.text("user"), password = login.text("password");
    if (login.flag("register")) {
        Task<std::string> registering = _realm.mail.register_account(peer, user, password, login.text("email"));
        user = co_await registering;
        if (user.empty() || !_realm.is_connected(peer))
            co_return "";
    }
    const bool by_token = is_by_token(login);
    std::string token = login.text("token").substr(0, AccountLogin::TOKEN_LENGTH);
    Task<AccountLogin::Result> checking = _realm.in_store([=](AccountStore& store) {
        return by_token ? AccountLogin::by_token(store, user, token) : AccountLogin::by_password(store, user, password);
    });
    AccountLogin::Result result = co_await checking;
    if (!_realm.is_connected(peer))
        co_return "";
    std::string typed = one_line(first_letters(user, 128)); // it goes into lists and logs
    switch (result.state) {
    case AccountLogin::Result::ACCEPTED: _forgive(peer, result.id); co_return result.id;
    case AccountLogin::Result::LOCKED: {
        _realm.tell_login(peer, typed, "gesperrt (E-Mail nicht bestaetigt)");
        Task<std::string> asking = _realm.mail.locked_login_text(result.id);
        std::string text = co_await asking;
        _realm.kick(peer, text);
        break;
    }
    case AccountLogin::Result::EXPIRED:
        _realm.tell_login(peer, typed, "Einmalpasswort abgelaufen");
        _realm.kick(peer, "Das Einmalpasswort ist abgelaufen. Bitte beim Admin ein neues anfordern.");
        break;
    case AccountLogin::Result::REFUSED:
        const char* why = by_token ? "Anmelde-Schluessel ungueltig" : "falsches Passwort";
        _realm.tell_login(peer, typed, why);
        print("Realm: Anmeldung als %s von %s abgelehnt: %s", typed, _realm.admission().peer_address(peer), why);
        _refuse(peer, result.id, by_token, result.problem);
    }
    co_return "";
}

// Whoever mistyped his own name or password is free again; whoever tried those of others isn't.
void RealmLogin::_forgive(int peer, const std::string& account)
{
    const auto own = _failures.find(household_of(_realm.admission().peer_address(peer)));
    if (own == _failures.end())
        return;
    own->second.tries.erase(account);
    own->second.tries.erase(""); // names that nobody has
    if (own->second.tries.empty())
        _failures.erase(own);
}

void RealmLogin::_refuse(int peer, const std::string& account, bool by_token, const std::string& problem)
{
    double now = unix_time();
    std::erase_if(_failures, [&](const auto& row) { return row.second.until + 86400 < now; });
    Failures& failures = _failures[household_of(_realm.admission().peer_address(peer))];
    ++failures.tries[account];
    failures.until = now + LOCK_TIME;
    if (by_token) {
        to_peer(peer, &RealmLogin::_forget_login);
        return _realm.kick(peer, "Die gespeicherte Anmeldung gilt nicht mehr. Bitte mit Passwort anmelden.");
    }
    _realm.kick(peer,
        !problem.empty() ? problem
                         : "Anmeldung fehlgeschlagen. Bitte Rufmark (Name#1234) oder E-Mail und Passwort prüfen.");
}

Task<> RealmLogin::_complete(int peer, int number, std::string email)
{
    RealmPlayer* player = _realm.player(peer, number);
    bool is_battleground = session(*this).battleground, by_token = player->by_token;
    bool clears = player->info.flag("logout_all"), remembers = player->info.flag("remember") && !is_battleground;
    std::string token;
    if (!by_token && (clears || remembers)) {
        std::string device = PlayerIdentity::device_fingerprint(player->info.text("device"));
        struct Answer {
            AccountStore::Changed changed{};
            std::string token{};
        };
        Task<Answer> changing = _realm.in_store([=, id = player->id()](AccountStore& store) {
            Answer answer;
            answer.changed = store.change(id, [&](Record account) -> std::string {
                if (clears)
                    account.set("tokens", Array());
                if (remembers)
                    answer.token = AccountLogin::new_token(account, device);
                return "";
            });
            return answer;
        });
        Answer answer = co_await changing;
        player = _realm.player(peer, number);
        if (!player)
            co_return;
        token = answer.changed.problem.empty() ? answer.token : "";
        _realm.refresh(*player, answer.changed.account);
    }
    std::string rufmark = AccountRules::rufmark(player->account);
    _realm.tell_login(peer, rufmark, by_token ? "ok (angemeldet geblieben)" : "ok");
    if (is_battleground)
        to_peer(peer, &RealmLogin::_battleground_mode);
    to_peer(peer, &RealmLogin::_map, map_profile(*this).current);
    to_peer(peer, &RealmLogin::_login_ok, rufmark, CharacterRecord::summaries(player->account),
        ItemCatalog::of(*this).to_record(), token);
    if (is_battleground)
        co_return;
    _realm.mail.push_status(*player);
    _realm.terms.ask(*player);
    _realm.mail.offer_email(peer, number, email);
}

// Server: passwords

void RealmLogin::request_set_password(Caller caller, Text<128> old_password, Text<128> new_password)
{
    if (_realm.player(caller.peer))
        _set_password(caller.peer, old_password, new_password);
}

Task<> RealmLogin::_set_password(int peer, std::string old_password, std::string new_password)
{
    RealmPlayer* player = _realm.player(peer);
    int number = player->number;
    bool was_reset = player->must_choose_password();
    if (session(*this).battleground) {
        to_peer(peer, &RealmLogin::_password_result, false,
            std::string("Das Passwort kann nur im Realm (Open World) geändert werden."));
        co_return;
    }
    if (++player->password_tries > MAX_PASSWORD_TRIES) {
        _realm.kick(peer, "Zu viele Fehlversuche beim Passwort.");
        co_return;
    }
    Task<AccountStore::Changed> changing = _realm.in_store([=, id = player->id()](AccountStore& store) {
        AccountStore::Changed refused{"Das bisherige Passwort stimmt nicht."};
        if (!AccountLogin::has_password(store.load(id), old_password))
            return refused;
        refused.problem = new_password == old_password ? "Das neue Passwort muss sich vom bisherigen unterscheiden."
                                                       : AccountRules::check_password(new_password);
        if (!refused.problem.empty())
            return refused;
        Record secrets;
        AccountLogin::set_password(secrets, new_password);
        AccountStore::Changed changed = store.change(id, [&](Record account) -> std::string {
            return AccountLogin::set_password_hash(
                account, secrets.text("salt"), secrets.text("hash"), AccountLogin::HASH_ROUNDS);
        });
        if (!changed.problem.empty())
            changed.problem = "Passwort konnte nicht gespeichert werden.";
        return changed;
    });
    AccountStore::Changed changed = co_await changing;
    player = _realm.player(peer, number);
    if (!player)
        co_return;
    if (!changed.problem.empty()) {
        to_peer(peer, &RealmLogin::_password_result, false, changed.problem);
        co_return;
    }
    player->password_tries = 0;
    _realm.refresh(*player, changed.account);
    _realm.tell_login(peer, AccountRules::rufmark(player->account), "Passwort geaendert");
    if (was_reset) {
        _complete(peer, number, "");
        co_return;
    }
    to_peer(peer, &RealmLogin::_forget_login);
    to_peer(peer, &RealmLogin::_password_result, true,
        std::string(
            "Passwort geändert. Alle gespeicherten Anmeldungen sind abgemeldet, beim nächsten Start bitte mit dem "
            "neuen Passwort anmelden."));
}

void RealmLogin::request_logout(Caller caller, Text<64> token)
{
    RealmPlayer* player = _realm.player(caller.peer);
    if (!player || token.empty())
        return;
    _realm.in_store([id = player->id(), token = std::string(token)](AccountStore& store) {
        store.change(id, [&](Record account) -> std::string {
            AccountLogin::forget_token(account, token);
            return "";
        });
    });
    _realm.tell_login(caller.peer, AccountRules::rufmark(player->account), "abgemeldet");
}
