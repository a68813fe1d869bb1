#include "game/play/realm/realm_terms.h"

#include "base/text.h"
#include "game/core/session.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/legal_texts.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"

// Behind the login, on its lane: the texts are long.
const RemoteCalls RealmTerms::CALLS = {
    {"_legal_ok", &RealmTerms::_legal_ok, SERVER, {.delivery = BULK}},
    {"_legal_required", &RealmTerms::_legal_required, SERVER, {.delivery = BULK}},
    {"request_accept_legal", &RealmTerms::request_accept_legal, ANYONE, {.most_per_second = 2}},
};

RealmTerms::RealmTerms(RealmSession& realm) : Node("Terms"), _realm(realm) { answers(CALLS); }

// Client

void RealmTerms::accept(const Array& texts, bool is_16)
{
    Record versions;
    for (const Record& text : texts.records())
        versions.set(text.text("key"), text.text("version"));
    to_server(&RealmTerms::request_accept_legal, versions, is_16);
}

void RealmTerms::_legal_required(const Array& texts) { required(texts); }
void RealmTerms::_legal_ok() { accepted(); }

// Server

void RealmTerms::server_start(const std::string& data_folder, bool fetches_texts)
{
    _texts = &add<LegalTexts>();
    _texts->setup(data_folder, fetches_texts);
}

bool RealmTerms::ask(const RealmPlayer& player)
{
    if (!_texts || _texts->missing_for(player.account).size() == 0)
        return false;
    _texts->catch_up(); // he may have accepted newer ones on another server
    Array missing = _texts->missing_for(player.account);
    if (missing.size() == 0)
        return false;
    if (session(*this).battleground)
        _realm.characters.send_message(
            player.peer, "Bitte melde dich zuerst im Realm an und bestätige die aktuellen Nutzungsbedingungen.");
    else
        to_peer(player.peer, &RealmTerms::_legal_required, missing);
    return true;
}

void RealmTerms::request_accept_legal(Caller caller, const Record& versions, bool is_16)
{
    if (_realm.player(caller.peer) && _texts && !session(*this).battleground && versions.size() <= 8)
        _accept(caller.peer, versions, is_16);
}

Task<> RealmTerms::_accept(int peer, Record versions, bool is_16)
{
    RealmPlayer* player = _realm.player(peer);
    int number = player->number;
    // On a copy first: what isn't stored isn't accepted.
    Record accepted{{"rechtstexte", player->account.record("rechtstexte").deep_copy()}};
    std::string problem = _texts->accept(accepted, versions, is_16);
    if (problem.empty() && _texts->missing_for(player->account).size() > 0) {
        Record texts = accepted.record("rechtstexte").deep_copy();
        Task<AccountStore::Changed> changing = _realm.in_store([texts, id = player->id()](AccountStore& store) {
            return store.change(id, [&](Record account) -> std::string {
                account.set("rechtstexte", texts);
                return "";
            });
        });
        AccountStore::Changed changed = co_await changing;
        problem = changed.problem;
        player = _realm.player(peer, number);
        if (!player)
            co_return;
        _realm.refresh(*player, changed.account);
        if (problem.empty())
            print("Rechtstexte bestaetigt: %s", AccountRules::rufmark(player->account));
    }
    if (problem.empty()) {
        to_peer(peer, &RealmTerms::_legal_ok);
        co_return;
    }
    _realm.characters.send_message(peer, problem);
    ask(*player);
}
