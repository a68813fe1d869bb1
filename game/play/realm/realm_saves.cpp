#include "game/play/realm/realm_saves.h"

#include "base/text.h"
#include "files/file.h"
#include "game/play/realm/realm_session.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

static constexpr double SAVE_INTERVAL = 30, LEAST_SAVE_INTERVAL = 5;
static constexpr double LOOK_INTERVAL = 0.25; // for what other servers ask
static constexpr double READ_INTERVAL = 5;    // for accounts that were changed there
static constexpr double RETRY_INTERVAL = 5;   // while the disk is full

RealmSaves::RealmSaves(RealmSession& realm, Owned<AccountStore> store)
    : Node("Saves")
    , _realm(realm)
    , _store(std::move(store))
    , _files(add<Workers>("Konten", 1))
    , _save_interval(
          std::max(realm.tree().keep<CommandLine>().number("save-interval", SAVE_INTERVAL), LEAST_SAVE_INTERVAL))
    , _until_save(_save_interval)
{
}

// Whose turn it is

Task<bool> RealmSaves::take(std::string account, std::string reason, double most_seconds)
{
    for (double waited = 0; waited < most_seconds; waited += 0.2) {
        if (const RealmPlayer* other = _realm.player_with(account))
            _realm.send_away(other->peer, reason);
        // The lease is this server's; among those who want it here, one goes first.
        if (_taken.insert(account).second) {
            Task<bool> taking
                = in_store([account, reason](AccountStore& store) { return store.take(account, reason); });
            bool is_taken = co_await taking;
            if (is_taken)
                co_return true;
            _taken.erase(account);
        }
        co_await after(0.2);
    }
    co_return false;
}

void RealmSaves::give_back(const std::string& account, const Record& character)
{
    auto result = make<AccountStore::SaveResult>(AccountStore::SAVED);
    AccountStore::SaveResult* place = result.get();
    _files.add(
        [store = _store.get(), account, character = character.deep_copy(), street = _realm.street(), place] {
            if (!character.is_empty())
                *place = store->save_characters({{account, character}}, street).at(account);
            if (*place != AccountStore::FAILED && !store->give_back(account))
                *place = AccountStore::FAILED;
        },
        [this, account, character, result = std::move(result)] {
            if (*result != AccountStore::FAILED) {
                _taken.erase(account);
                if (*result == AccountStore::NOT_OURS)
                    warn("Realm: Spielstand von %s verworfen, ein anderer Server spielt schon weiter.",
                        character.text("name"));
                return;
            }
            // Until it is written nobody plays with this account: better a closed door than a lost bag.
            _unsaved[account] = character;
            call_after(RETRY_INTERVAL, [this, account] {
                save_traders(); // he may have been one
                give_back(account, _unsaved.extract(account).mapped());
            });
        });
}

// Another server may ask for an account whose player has gone there.
Task<> RealmSaves::_answer_other_servers()
{
    _is_looking = true;
    Task<std::vector<AccountLeases::Wanted>> looking = in_store([](AccountStore& store) { return store.wanted(); });
    std::vector<AccountLeases::Wanted> wanted = co_await looking;
    _is_looking = false;
    for (const AccountLeases::Wanted& request : wanted)
        if (const RealmPlayer* asked = _realm.player_with(request.account))
            _realm.send_away(asked->peer, request.reason);
}

// Saving

void RealmSaves::save_soon() { _until_save = std::min(_until_save, 1.0); }

void RealmSaves::save_traders()
{
    std::vector<RealmPlayer*> traders;
    for (const Owned<RealmPlayer>& player : _realm.players())
        if (player->has_traded)
            traders.push_back(player.get());
    _save(traders, _realm.street());
}

void RealmSaves::_save_changed()
{
    save_traders();
    for (const Owned<RealmPlayer>& player : _realm.players())
        if (player->is_dirty && !player->is_saving)
            _save({player.get()});
}

void RealmSaves::_save(const std::vector<RealmPlayer*>& players, AccountStore::Street street)
{
    if (_store->is_read_only())
        return;
    struct Saving {
        AccountStore::Characters characters{};
        std::map<std::string, std::pair<int, int>> sessions{}; // peer and number, by account
        std::map<std::string, AccountStore::SaveResult> results{};
        std::map<std::string, Record> accounts{}; // as they are now
    };
    auto saving = make<Saving>();
    for (RealmPlayer* player : players) {
        player->is_dirty = player->has_traded = false;
        if (!player->is_playing())
            continue;
        player->is_saving = true;
        saving->characters[player->id()] = _realm.stored_character(*player);
        saving->sessions[player->id()] = {player->peer, player->number};
    }
    if (!street.server.empty()) // who left while the disk was full may have been one of the traders
        for (const auto& [account, character] : _unsaved)
            saving->characters[account] = character.deep_copy();
    if (saving->characters.empty())
        return;
    Saving* place = saving.get();
    _files.add(
        [store = _store.get(), street = std::move(street), place] { // its lists belong to one thread at a time
            place->results = store->save_characters(place->characters, street);
            for (const auto& [account, result] : place->results)
                place->accounts[account] = store->load(account);
        },
        [this, saving = std::move(saving)] {
            for (const auto& [account, session] : saving->sessions) {
                RealmPlayer* saved = _realm.player(session.first, session.second);
                if (!saved)
                    continue;
                saved->is_saving = false;
                const AccountStore::SaveResult result = saving->results.at(account);
                if (result == AccountStore::NOT_OURS) {
                    _realm.kick(saved->peer, "Dein Konto wurde an einem anderen Gerät angemeldet.");
                    continue;
                }
                if (result == AccountStore::FAILED)
                    saved->is_dirty = saved->has_traded = true; // together again, those who were
                _realm.refresh(*saved, saving->accounts.at(account));
            }
        });
}

// What the home server did meanwhile: an address confirmed, a password changed, a game master made or unmade.
Task<> RealmSaves::_read_changed_accounts()
{
    struct Seen {
        int peer = 0, number = 0;
        std::string id{}, stamp{};
        Record account{};
    };
    std::vector<Seen> all;
    for (const Owned<RealmPlayer>& player : _realm.players())
        all.push_back({player->peer, player->number, player->id(), player->stamp});
    auto read = [all](AccountStore& store) {
        std::vector<Seen> changed;
        for (const Seen& seen : all)
            if (std::string stamp = file_stamp(store.file_of(seen.id)); stamp != seen.stamp)
                changed.push_back({seen.peer, seen.number, seen.id, stamp, store.load(seen.id)});
        return changed;
    };
    Task<std::vector<Seen>> reading = in_store(read);
    std::vector<Seen> changed = co_await reading;
    for (const Seen& seen : changed)
        if (RealmPlayer* player = _realm.player(seen.peer, seen.number)) {
            player->stamp = seen.stamp;
            _realm.refresh(*player, seen.account);
        }
}

void RealmSaves::frame(double seconds)
{
    if (_store->is_read_only())
        return;
    _until_save -= seconds;
    if (_until_save <= 0) {
        _until_save = _save_interval;
        _save_changed();
    }
    _until_look -= seconds;
    if (_until_look <= 0 && !_is_looking) {
        _until_look = LOOK_INTERVAL;
        _store->show_life();
        _answer_other_servers();
    }
    _until_reading -= seconds;
    if (_until_reading <= 0) {
        _until_reading = READ_INTERVAL;
        _read_changed_accounts();
    }
}

void RealmSaves::finish()
{
    _files.finish();
    // Once more, at once: there may be room on the disk by now.
    for (const auto& [account, character] : std::exchange(_unsaved, {}))
        give_back(account, character);
    _files.finish();
    if (!_unsaved.empty())
        warn("Realm: %d Charakter(e) konnten beim Beenden nicht gespeichert werden.", _unsaved.size());
}
