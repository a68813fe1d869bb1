#include "game/play/realm/realm_session.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_admin.h"
#include "game/play/realm/account_edits.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/legal_texts.h"
#include "game/play/realm/panel_sync.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/web_link.h"
#include "game/play/session/admission.h"
#include "game/play/session/play_time.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cstdlib>
#include <map>

static constexpr double LEAST_SAVE_INTERVAL = 5;
static constexpr double LOOK_INTERVAL = 0.25; // for what other servers ask
static constexpr double READ_INTERVAL = 5;    // for accounts that were changed there

RealmSession::RealmSession()
    : Node("Realm")
    , login(add<RealmLogin>(*this))
    , characters(add<RealmCharacters>(*this))
    , mail(add<RealmMail>(*this))
    , looks(add<RealmLooks>(*this))
    , experience(add<RealmExperience>(*this))
    , bags(add<RealmBags>(*this))
{
}

RealmSession& RealmSession::of(const Node& node) { return *world_of(node).part<RealmSession>(); }

Admission& RealmSession::admission() const { return *world_of(*this).part<Admission>(); }

void RealmSession::ready() { admission().player_left.connect(*this, &RealmSession::_peer_left); }

bool RealmSession::server_start()
{
    const CommandLine& switches = tree().keep<CommandLine>();
    bool is_battleground = session(*this).battleground;
    ItemCatalog::of(*this).context = gear_context(map_profile(*this).current, is_battleground);
    _save_interval = std::max(switches.number("save-interval", 30), LEAST_SAVE_INTERVAL);
    _until_save = _save_interval;
    _data_folder = switches.text("data-dir", user_path("server_data"));
    if (!is_battleground) {
        web = &add<WebLink>();
        web->setup(_data_folder);
    }
    _store = make<AccountStore>(
        AccountStore::Settings{_data_folder, web ? web->pepper : "", is_battleground, Andenken::of(*this)});
    if (!_store->can_write()) {
        error_line(format("Realm: In %s kann der Server nicht schreiben. Gehoert der Ordner einem anderen Benutzer?",
            absolute_path(_store->folder())));
        _store = nullptr;
        return false;
    }
    _files = &add<Workers>("Konten", 1);
    for (const std::string& path : map_file_layers(switches, CharRules::FILE_NAME))
        tree().keep<CharRules>().read(read_ini(path).sections);
    legal_texts = &add<LegalTexts>();
    legal_texts->setup(_data_folder, !is_battleground);
    if (is_battleground) {
        print("Battleground: Konten nur lesen, Tasche als Kopie, keine XP.");
        return true;
    }
    if (map_profile(*this).is_home()) // one server of the realm is enough
        _prepare_test_user();
    experience.server_start();
    BossLoot::of(*this).load(switches);
    AccountAdmin& admin = add<AccountAdmin>(*this);
    admin.setup(switches.text("log-dir", user_path("server_logs")));
    add<PanelSync>(*this, admin);
    if (!map_profile(*this).is_home())
        print("Realm: Nebenkarte %s, meldet der Webseite nur die eigene Spielerliste (Konten und Auftraege macht der "
              "Hauptserver).",
            map_profile(*this).current);
    return true;
}

// An account with all rights, for trying things out on the own machine. Its password comes with the start, so a server
// that is open to others has neither.
void RealmSession::_prepare_test_user()
{
    AccountEdits edits{*_store, {}, {}};
    bool is_wanted = tree().keep<CommandLine>().has("test-user");
    std::string id = _store->resolve(AccountRules::TEST_USER).id;
    if (!is_wanted) {
        if (!id.empty() && edits.remove_account(id).empty())
            print("Realm: Testkonto %s entfernt (Server laeuft ohne --test-user).", AccountRules::TEST_USER);
        return;
    }
    const char* password = std::getenv("WENDELMOOR_TEST_PASSWORD");
    std::string problem = AccountRules::check_password(password ? password : "");
    if (!problem.empty())
        return warn("Realm: Kein Testkonto: WENDELMOOR_TEST_PASSWORD fehlt. %s", problem);
    if (id.empty()) {
        id = AccountLogin::create(*_store, {AccountRules::TEST_USER, password, false, "", true}).account.text("id");
        print("Realm: Testkonto %s angelegt (nur mit --test-user).", AccountRules::TEST_USER);
    }
    if (_store->load(id).text("gm") != "gm" && edits.set_gm(id, "gm").empty())
        print("Realm: Testkonto %s ist Game Master (nur mit --test-user).", AccountRules::TEST_USER);
}

// Who is here

RealmPlayer* RealmSession::player(int peer) const
{
    for (const Owned<RealmPlayer>& player : _players)
        if (player->peer == peer)
            return player.get();
    return nullptr;
}

RealmPlayer* RealmSession::player(int peer, int number) const
{
    RealmPlayer* found = player(peer);
    return found && found->number == number ? found : nullptr;
}

RealmPlayer* RealmSession::player_with(const std::string& account_id) const
{
    for (const Owned<RealmPlayer>& player : _players)
        if (player->id() == account_id)
            return player.get();
    return nullptr;
}

Record RealmSession::char_of(int peer) const
{
    RealmPlayer* player = this->player(peer);
    return player ? player->character : Record();
}

void RealmSession::mark_dirty(int peer)
{
    if (RealmPlayer* player = this->player(peer))
        player->is_dirty = true;
}

void RealmSession::save_soon() { _until_save = std::min(_until_save, 1.0); }

void RealmSession::save_soon_without(int giver)
{
    if (RealmPlayer* player = this->player(giver))
        player->has_given = true;
    save_soon();
}

std::string RealmSession::account_name_of(int peer) const
{
    RealmPlayer* player = this->player(peer);
    return player ? AccountRules::rufmark(player->account) : "";
}

bool RealmSession::is_verified(int peer) const
{
    RealmPlayer* player = this->player(peer);
    return player && AccountRules::is_verified(player->account);
}

int RealmSession::gm_level(int peer) const
{
    RealmPlayer* player = this->player(peer);
    return player && !session(*this).battleground ? GmMode::level_of(player->account.text("gm")) : 0;
}

std::vector<RealmSession::Online> RealmSession::online_list() const
{
    std::vector<Online> list;
    for (const Owned<RealmPlayer>& player : _players)
        list.push_back({AccountRules::rufmark(player->account), player->id(), player->character.text("name"),
            player->peer, player->character.whole("level", 1)});
    return list;
}

bool RealmSession::is_connected(int peer) const
{
    std::vector<int> peers = network().peers();
    return std::find(peers.begin(), peers.end(), peer) != peers.end();
}

void RealmSession::kick(int peer, const std::string& message)
{
    if (is_connected(peer))
        admission().kick_peer(peer, message);
}

void RealmSession::tell_login(int peer, const std::string& account, const std::string& outcome)
{
    login_event(peer, account, peer ? admission().peer_address(peer) : "-", outcome);
}

// Sessions

Task<bool> RealmSession::take_account(std::string id, std::string reason, double most_seconds)
{
    for (double waited = 0; waited < most_seconds; waited += 0.2) {
        if (RealmPlayer* other = player_with(id)) {
            int peer = other->peer;
            end(peer);
            kick(peer, reason);
        }
        // The lease is this server's; among those who want it here, one goes first.
        if (_taken.insert(id).second) {
            Task<bool> taking = in_store([id, reason](AccountStore& store) { return store.take(id, reason); });
            bool is_taken = co_await taking;
            if (is_taken)
                co_return true;
            _taken.erase(id);
        }
        co_await after(0.2);
    }
    co_return false;
}

void RealmSession::release_account(const std::string& id) { _save_and_give_back(id, Record()); }

RealmPlayer& RealmSession::begin(int peer, const Record& account, const Record& info, bool by_token)
{
    Owned<RealmPlayer> player = make<RealmPlayer>();
    player->peer = peer;
    player->number = ++_next_number;
    player->account = account;
    player->since = unix_time();
    player->info = info;
    player->by_token = by_token;
    _players.push_back(std::move(player));
    return *_players.back();
}

void RealmSession::refresh(RealmPlayer& player, const Record& account)
{
    if (account.is_empty())
        return;
    if (player.is_playing())
        if (int index = CharacterRecord::index_of(account, player.character.text("id")); index >= 0)
            account.array("chars").set(index, player.character);
    bool was_verified = AccountRules::is_verified(player.account);
    player.account = account;
    if (AccountRules::is_verified(account) != was_verified)
        mail.push_status(player);
    if (PlayerCharacter* figure = world_of(*this).find_player(player.peer))
        figure->admin_level = gm_level(player.peer);
}

void RealmSession::_peer_left(int peer)
{
    if (RealmPlayer* leaving = player(peer)) {
        _note_place(*leaving);
        // Others still write to the character when they hear that its player has gone.
        call_at_frame_end([this, peer, number = leaving->number] {
            if (player(peer, number))
                end(peer);
        });
    }
}

void RealmSession::end(int peer)
{
    RealmPlayer* player = this->player(peer);
    if (!player)
        return;
    std::string id = player->id();
    Record character;
    if (player->is_playing()) {
        _note_place(*player);
        auto played = static_cast<std::int64_t>(unix_time() - player->since);
        player->character.set("played", player->character["played"].long_whole() + played);
        character = _stored_form(*player);
        // Who is sent away still stands there for a moment. What he drops now would exist twice.
        if (PlayerCharacter* figure = world_of(*this).find_player(peer))
            bag_of(*figure)->server_detach();
    }
    std::erase_if(_players, [&](const Owned<RealmPlayer>& other) { return other.get() == player; });
    _save_and_give_back(id, character);
}

// Saving

void RealmSession::_note_place(RealmPlayer& player)
{
    const PlayerCharacter* figure = world_of(*this).find_player(player.peer);
    if (!player.is_playing() || !figure || !figure->is_alive() || !map_profile(*this).is_home()
        || session(*this).battleground)
        return;
    Vector3 place = figure->world_position();
    if (place.is_finite() && place.y >= PlayTime::FALL_LIMIT_Y)
        player.character.set("pos", Array{place.x, place.y, place.z});
}

// Files hold the real bag, whatever map is played.
Record RealmSession::_stored_form(const RealmPlayer& player) const
{
    Record character = player.character.deep_copy();
    DungeonCarry::leave(ItemCatalog::of(*this), character);
    return character;
}

void RealmSession::_save(RealmPlayer& player)
{
    if (!player.is_playing() || player.is_saving || _store->is_read_only())
        return;
    _note_place(player);
    player.is_dirty = player.has_given = false;
    player.is_saving = true;
    struct Answer {
        AccountStore::SaveResult result = AccountStore::FAILED;
        Record account{};
    };
    auto answer = make<Answer>();
    Answer* place = answer.get();
    _files->add(
        [store = _store.get(), id = player.id(), character = _stored_form(player), place] {
            place->result = store->save_character(id, character);
            place->account = store->load(id);
        },
        [this, peer = player.peer, number = player.number, answer = std::move(answer)] {
            RealmPlayer* saved = this->player(peer, number);
            if (!saved)
                return;
            saved->is_saving = false;
            if (answer->result == AccountStore::NOT_OURS)
                return kick(peer, "Dein Konto wurde an einem anderen Gerät angemeldet.");
            if (answer->result == AccountStore::FAILED)
                saved->is_dirty = true;
            refresh(*saved, answer->account);
        });
}

void RealmSession::_save_changed()
{
    for (Owned<RealmPlayer>& player : _players)
        if (player->has_given && player->is_saving)
            return save_soon(); // the disk is slow: what he had before is still on its way
    for (bool gives : {true, false})
        for (Owned<RealmPlayer>& player : _players)
            if (player->is_dirty && player->has_given == gives)
                _save(*player);
}

// Of sessions that ended while the disk was full, by account.
struct Unsaved {
    std::map<std::string, Record> characters;
};

void RealmSession::_save_and_give_back(std::string account, Record character)
{
    auto result = make<AccountStore::SaveResult>(AccountStore::SAVED);
    AccountStore::SaveResult* place = result.get();
    _files->add(
        [store = _store.get(), account, character = character.deep_copy(), place] {
            if (!character.is_empty())
                *place = store->save_character(account, character);
            if (*place != AccountStore::FAILED)
                store->give_back(account);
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
            ++_unsaved;
            tree().keep<Unsaved>().characters[account] = character;
            call_after(5, [this, account] {
                auto waiting = tree().keep<Unsaved>().characters.extract(account);
                --_unsaved;
                _save_and_give_back(account, waiting.mapped());
            });
        });
}

// What the home server did meanwhile: an address confirmed, a password changed, a game master made or unmade.
Task<> RealmSession::_read_changed_accounts()
{
    struct Seen {
        int peer = 0, number = 0;
        std::string id{}, stamp{};
        Record account{};
    };
    std::vector<Seen> all;
    for (const Owned<RealmPlayer>& player : _players)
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
        if (RealmPlayer* player = this->player(seen.peer, seen.number)) {
            player->stamp = seen.stamp;
            refresh(*player, seen.account);
        }
}

// Another server may ask for an account whose player has gone there.
Task<> RealmSession::_answer_other_servers()
{
    _is_looking = true;
    Task<std::vector<AccountLeases::Wanted>> looking = in_store([](AccountStore& store) { return store.wanted(); });
    std::vector<AccountLeases::Wanted> wanted = co_await looking;
    _is_looking = false;
    for (const AccountLeases::Wanted& request : wanted)
        if (RealmPlayer* asked = player_with(request.account)) {
            int peer = asked->peer;
            end(peer);
            kick(peer, request.reason);
        }
}

void RealmSession::frame(double seconds)
{
    if (!is_server_realm() || _store->is_read_only())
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

void RealmSession::leave_world()
{
    if (!is_server_realm())
        return;
    while (!_players.empty())
        end(_players.front()->peer);
    _files->finish();
    // Once more, at once: there may be room on the disk by now.
    _unsaved = 0;
    for (const auto& [account, character] : std::exchange(tree().keep<Unsaved>().characters, {}))
        _save_and_give_back(account, character);
    _files->finish();
    if (_unsaved > 0)
        warn("Realm: %d Charakter(e) konnten beim Beenden nicht gespeichert werden.", _unsaved);
}
