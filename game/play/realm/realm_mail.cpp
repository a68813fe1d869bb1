#include "game/play/realm/realm_mail.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/session.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/verification_banner.h"
#include "game/play/realm/web_link.h"
#include "game/play/session/admission.h"
#include "net/remote_calls.h"
#include "net/udp_socket.h"

#include <algorithm>

namespace {

constexpr std::size_t REG_MAX_PER_HOUR = 100;
constexpr int REG_SLOW_PER_IP = 20;
constexpr double MAIL_ACTION_PAUSE = 20, NOTICE_TIME = 14;

// The panel will never take this address.
bool is_final(std::string_view code)
{
    return code == "email_vergeben" || code == "email_ungueltig" || code == "email_gesperrt"
        || code == "zu_viele_mails";
}

std::string text_of(const std::string& code)
{
    static constexpr struct {
        std::string_view code;
        const char* text;
    } TEXTS[] = {
        {"", ""},
        {"email_vergeben", "Diese E-Mail-Adresse gehört schon zu einem anderen Konto."},
        {"email_ungueltig", "Die E-Mail-Adresse ist ungültig."},
        {"email_gesperrt", "Diese E-Mail-Adresse ist nicht erlaubt (Wegwerf-Adressen gehen nicht)."},
        {"zu_viele_mails",
            "An diese E-Mail-Adresse wurden gerade zu viele Mails geschickt. Bitte später noch einmal versuchen."},
        {"zu_oft_geaendert", "Die E-Mail-Adresse wurde schon zu oft geändert."},
        {"zu_frueh", "Bitte warte ein paar Minuten, bevor du eine neue Mail anforderst."},
        {"keine_adresse", "Es ist keine Adresse hinterlegt. Gib sie mit /mail aendern name@beispiel.example an."},
        {"netz", "Die Webseite ist gerade nicht erreichbar. Bitte später noch einmal versuchen."},
    };
    for (const auto& row : TEXTS)
        if (row.code == code)
            return row.text;
    return format("Das geht gerade nicht (%s). Bitte später noch einmal versuchen.", one_line(code));
}

} // namespace

const RemoteCalls RealmMail::CALLS = {
    {"_account_status", &RealmMail::_account_status, SERVER, {.delivery = BULK}},
    {"_mail_notice", &RealmMail::_mail_notice, SERVER, {.delivery = BULK}},
    {"request_mail_action", &RealmMail::request_mail_action, ANYONE, {.most_per_second = 1}},
};

RealmMail::RealmMail(RealmSession& realm) : Node("Mail"), _realm(realm) { answers(CALLS); }

// Client

void RealmMail::client_mail_action(const std::string& kind, const std::string& address)
{
    if (!is_server())
        to_server(&RealmMail::request_mail_action, kind, address);
}

void RealmMail::_show_banner()
{
    if (has_display() && !is_server() && !child("VerificationBanner"))
        add<VerificationBanner>(*this);
}

void RealmMail::_account_status(bool verified, int until_lock, int until_deletion, const std::string& text)
{
    is_verified = verified;
    lock_time = unix_time() + until_lock;
    deletion_time = unix_time() + until_deletion;
    note = text;
    _show_banner();
}

void RealmMail::_mail_notice(const std::string& text)
{
    print("%s", text);
    notice = text;
    notice_end = unix_time() + NOTICE_TIME;
    _show_banner();
}

// Server

void RealmMail::_notice(int peer, const std::string& text) { to_peer(peer, &RealmMail::_mail_notice, text); }

void RealmMail::push_status(const RealmPlayer& player)
{
    if (session(*this).battleground)
        return;
    auto seconds_until = [&](const char* key) {
        double left = player.account.number(key) - unix_time();
        return left > 0 ? static_cast<int>(left) : 0;
    };
    to_peer(player.peer, &RealmMail::_account_status, AccountRules::is_verified(player.account),
        seconds_until("verify_lock"), seconds_until("verify_delete"), text_of(player.account.text("web_error")));
}

Task<std::string> RealmMail::register_account(int peer, std::string name, std::string password, std::string email)
{
    bool has_panel = _realm.web && _realm.web->is_enabled;
    email = trimmed(email);
    AccountLogin::NewAccount wanted{name, password, has_panel, has_panel ? email : ""};
    std::string problem = has_panel ? AccountRules::check_email(email) : "";
    if (problem.empty())
        problem = AccountLogin::problem_of(wanted); // before anything is counted
    if (!problem.empty()) {
        _realm.kick(peer, problem);
        co_return "";
    }
    double now = unix_time();
    std::erase_if(_registrations, [&](const Registration& old) { return old.time < now - 3600; });
    std::string household = household_of(_realm.admission().peer_address(peer));
    const auto earlier = std::ranges::count(_registrations, household, &Registration::household);
    if (_registrations.size() >= REG_MAX_PER_HOUR) {
        _realm.kick(peer, "Gerade werden sehr viele Konten angelegt. Bitte in einer Stunde noch einmal versuchen.");
        co_return "";
    }
    _registrations.push_back({household, now});
    if (earlier >= REG_SLOW_PER_IP) {
        co_await after(std::min(3.0 * double(earlier - REG_SLOW_PER_IP + 1), 30.0));
        if (!_realm.is_connected(peer))
            co_return "";
    }

    Task<AccountStore::Changed> creating
        = _realm.in_store([wanted](AccountStore& store) { return AccountLogin::create(store, wanted); });
    AccountStore::Changed created = co_await creating;
    if (!created.problem.empty()) {
        _realm.kick(peer, created.problem);
        co_return "";
    }
    std::string id = created.account.text("id");
    _realm.tell_login(
        peer, AccountRules::rufmark(created.account), has_panel ? "registriert (E-Mail offen)" : "registriert");
    if (has_panel) {
        Task<std::string> registering = web_register(id);
        std::string code = co_await registering;
        if (is_final(code)) {
            _realm.in_store([id](AccountStore& store) { store.remove(id); });
            _realm.kick(peer, text_of(code));
            co_return "";
        }
    }
    co_return id;
}

Task<std::string> RealmMail::web_register(std::string id)
{
    Task<Record> loading = _realm.in_store([id](AccountStore& store) { return store.load(id); });
    Record account = co_await loading;
    std::string address = account.text("email_pending"), rufmark = AccountRules::rufmark(account);
    if (address.empty() || !_realm.web || !_realm.web->is_enabled)
        co_return "keine_adresse";
    Record message{{"konto_id", id}, {"rufmark", rufmark}, {"email", address},
        {"angelegt", account["created_unix"].long_whole(static_cast<std::int64_t>(unix_time()))}};
    Task<WebLink::Answer> asking = _realm.web->call_api("registrieren", message);
    WebLink::Answer answer = co_await asking;
    std::string code = answer.code();
    if (code == "ok" || is_final(code)) {
        Task<AccountStore::Changed> changing = _realm.in_store([=](AccountStore& store) {
            return store.change(id, [&](Record newest) -> std::string {
                if (newest.text("email_pending") != address)
                    return "eine neuere Adresse ist unterwegs";
                newest.set("web_sent", true);
                newest.remove("email_pending");
                if (code == "ok")
                    newest.remove("web_error");
                else
                    newest.set("web_error", code);
                return "";
            });
        });
        AccountStore::Changed changed = co_await changing;
        if (RealmPlayer* player = _realm.player_with(id))
            _realm.refresh(*player, changed.account);
    } else if (code != "netz")
        warn("Realm: Webseite lehnt die Registrierung von %s ab (%s).", rufmark, one_line(code));
    co_return code;
}

Task<std::string> RealmMail::_send_again(std::string id, bool never_arrived)
{
    if (never_arrived) {
        Task<std::string> registering = web_register(id);
        std::string code = co_await registering;
        co_return code;
    }
    Record message{{"konto_id", id}};
    Task<WebLink::Answer> asking = _realm.web->call_api("mail_erneut", message);
    WebLink::Answer answer = co_await asking;
    co_return answer.code();
}

Task<std::string> RealmMail::locked_login_text(std::string id)
{
    std::string text = "Dein Konto ist gesperrt, weil die E-Mail-Adresse nicht rechtzeitig bestätigt wurde.";
    Task<Record> loading = _realm.in_store([id](AccountStore& store) { return store.load(id); });
    Record account = co_await loading;
    if (!_realm.web || !_realm.web->is_enabled || account.is_empty())
        co_return text;
    Task<std::string> sending = _send_again(id, !account.flag("web_sent", true));
    std::string code = co_await sending;
    Moment end = utc_moment(account.number("verify_delete"));
    std::string date = format("%02d.%02d.%d", end.day, end.month, end.year);
    if (code == "ok")
        co_return text
            + format(" Wir haben dir eine neue Bestätigungsmail geschickt (auch im Spam nachsehen). Nach dem Klick auf "
                     "den Link kannst du dich wieder anmelden. Das geht bis zum %s, danach wird das Konto gelöscht.",
                date);
    if (code == "zu_frueh")
        co_return text
            + format(" Eine neue Bestätigungsmail ist schon unterwegs. Bitte schau in dein Postfach (auch im Spam). "
                     "Möglich bis zum %s.",
                date);
    co_return text + " " + text_of(code);
}

Task<> RealmMail::offer_email(int peer, int number, std::string email)
{
    RealmPlayer* player = _realm.player(peer, number);
    if (!player || !_realm.web || !_realm.web->is_enabled || !AccountRules::is_verified(player->account)
        || AccountRules::has_email(player->account))
        co_return;
    if (email.empty()) {
        _notice(peer,
            player->account.flag("email_nachtrag")
                ? "Für dein Konto ist noch keine E-Mail-Adresse bestätigt."
                : "Dein Konto hat noch keine E-Mail-Adresse. Trage sie beim nächsten Anmelden im Feld \"E-Mail\" ein, "
                  "dann kannst du dein Passwort zurücksetzen, falls du es vergisst.");
        co_return;
    }
    if (player->by_token) {
        _notice(peer,
            "Zum Eintragen der E-Mail-Adresse melde dich bitte einmal mit Passwort an (nicht mit der gespeicherten "
            "Anmeldung).");
        co_return;
    }
    if (std::string problem = AccountRules::check_email(email); !problem.empty()) {
        _notice(peer, problem);
        co_return;
    }
    std::string id = player->id(), rufmark = AccountRules::rufmark(player->account);
    Record message{{"konto_id", id}, {"rufmark", rufmark}, {"email", email},
        {"angelegt", static_cast<std::int64_t>(unix_time())}, {"nachtrag", true}};
    Task<WebLink::Answer> asking = _realm.web->call_api("registrieren", message);
    WebLink::Answer answer = co_await asking;
    if (answer.is_ok) {
        _realm.in_store([id](AccountStore& store) {
            store.change(id, [](Record account) -> std::string {
                account.set("email_nachtrag", true);
                return "";
            });
        });
        print("Realm: E-Mail-Nachtrag fuer %s an die Webseite gemeldet.", rufmark);
    }
    if (_realm.player(peer, number))
        _notice(peer,
            answer.is_ok
                ? "Bestätigungsmail ist unterwegs (kann ein paar Minuten dauern, auch im Spam nachsehen). Dein "
                  "Konto bleibt in jedem Fall bestehen."
                : text_of(answer.code()));
}

void RealmMail::request_mail_action(Caller caller, Text<8> kind, Text<300> address)
{
    if (_realm.player(caller.peer) && _realm.web && _realm.web->is_enabled)
        _mail_action(caller.peer, kind, address);
}

Task<std::string> RealmMail::_change_address(std::string id, std::string address, bool has_old_one)
{
    std::string code;
    if (has_old_one) {
        Record message{{"konto_id", id}, {"email", address}};
        Task<WebLink::Answer> asking = _realm.web->call_api("mail_aendern", message);
        WebLink::Answer answer = co_await asking;
        code = answer.code();
    } else {
        Task<AccountStore::Changed> changing = _realm.in_store([=](AccountStore& store) {
            return store.change(id, [&](Record account) -> std::string {
                account.set("email_pending", address);
                account.set("web_sent", false);
                account.remove("web_error");
                return "";
            });
        });
        co_await changing;
        Task<std::string> registering = web_register(id);
        code = co_await registering;
    }
    if (code != "ok")
        co_return code;
    Task<AccountStore::Changed> changing = _realm.in_store([=](AccountStore& store) {
        return store.change(id, [&](Record account) -> std::string {
            if (std::string hash = store.email_hash(address); !hash.empty())
                account.set("email_login_hash", hash);
            return "";
        });
    });
    AccountStore::Changed changed = co_await changing;
    if (RealmPlayer* player = _realm.player_with(id))
        _realm.refresh(*player, changed.account);
    co_return code;
}

Task<> RealmMail::_mail_action(int peer, std::string kind, std::string address)
{
    RealmPlayer* player = _realm.player(peer);
    int number = player->number;
    bool is_change = kind == "aendern", is_too_soon = unix_time() - player->mail_time < MAIL_ACTION_PAUSE;
    address = trimmed(address);
    std::string refusal = AccountRules::is_verified(player->account) ? "Dein Konto ist schon bestätigt."
        : is_too_soon                                                ? "Bitte warte einen Moment."
        : is_change                                                  ? AccountRules::check_email(address)
                                                                     : "";
    if (!AccountRules::is_verified(player->account) && !is_too_soon)
        player->mail_time = unix_time();
    if (!refusal.empty()) {
        _notice(peer, refusal);
        co_return;
    }
    if (!is_change && kind != "erneut")
        co_return;

    bool never_arrived = !player->account.flag("web_sent", true), was_refused = player->account.has("web_error");
    std::string code = "keine_adresse";
    if (is_change || !was_refused) {
        Task<std::string> acting = is_change ? _change_address(player->id(), address, !never_arrived && !was_refused)
                                             : _send_again(player->id(), never_arrived);
        code = co_await acting;
    }
    player = _realm.player(peer, number);
    if (!player)
        co_return;
    std::string text = code == "ok"
        ? "Bestätigungsmail ist unterwegs (kann ein paar Minuten dauern, auch im Spam nachsehen)."
        : text_of(code);
    _notice(peer, (code == "ok" && is_change ? "Neue Adresse gespeichert. " : "") + text);
    push_status(*player);
}
