#include "game/play/realm/realm_session.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/loot_placement.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_admin.h"
#include "game/play/realm/account_edits.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/panel_sync.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/realm_terms.h"
#include "game/play/realm/web_link.h"
#include "game/play/session/admission.h"
#include "game/play/session/play_time.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

RealmSession::RealmSession()
    : Node("Realm")
    , login(add<RealmLogin>(*this))
    , terms(add<RealmTerms>(*this))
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

std::string RealmSession::data_folder() const
{
    return tree().keep<CommandLine>().text("data-dir", user_path("server_data"));
}

bool RealmSession::can_keep_accounts() const
{
    if (session(*this).battleground || AccountStore::can_write(data_folder())) // the one only reads them
        return true;
    error_line(
        format("Realm: In %s kann der Server nicht schreiben. Ist die Platte voll, oder gehoert der Ordner einem "
               "anderen Benutzer?",
            absolute_path(AccountStore::folder(data_folder()))));
    return false;
}

void RealmSession::server_start()
{
    const CommandLine& switches = tree().keep<CommandLine>();
    bool is_battleground = session(*this).battleground;
    ItemCatalog::of(*this).context = gear_context(map_profile(*this).current, is_battleground);
    const std::string log_folder = switches.text("log-dir", user_path("server_logs"));
    if (!is_battleground) {
        web = &add<WebLink>();
        web->setup(data_folder());
    }
    auto store = make<AccountStore>(
        AccountStore::Settings{data_folder(), web ? web->pepper : "", is_battleground, Andenken::of(*this)});
    if (map_profile(*this).is_home() && !is_battleground) // one server of the realm is enough
        _prepare_test_user(*store);
    _saves = &add<RealmSaves>(*this, std::move(store));
    for (const std::string& path : map_file_layers(switches, CharRules::FILE_NAME))
        tree().keep<CharRules>().read(read_ini(path).sections);
    terms.server_start(data_folder(), !is_battleground);
    if (is_battleground) {
        print("Battleground: Konten nur lesen, Tasche als Kopie, keine XP.");
        return;
    }
    experience.server_start();
    BossLoot::of(*this).load(switches);
    AccountAdmin& admin = add<AccountAdmin>(*this);
    admin.setup(log_folder);
    add<PanelSync>(*this, admin);
    if (!map_profile(*this).is_home())
        print("Realm: Nebenkarte %s, meldet der Webseite nur die eigene Spielerliste (Konten und Auftraege macht der "
              "Hauptserver).",
            map_profile(*this).current);
    _put_back_things();
}

// An account with all rights, for trying things out on the own machine. Its password comes with the start, so a server
// that is open to others has neither.
void RealmSession::_prepare_test_user(AccountStore& store)
{
    AccountEdits edits{store, {}, {}};
    bool is_wanted = tree().keep<CommandLine>().has("test-user");
    std::string id = store.resolve(AccountRules::TEST_USER).id;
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
        id = AccountLogin::create(store, {AccountRules::TEST_USER, password, false, "", true}).account.text("id");
        print("Realm: Testkonto %s angelegt (nur mit --test-user).", AccountRules::TEST_USER);
    }
    if (store.load(id).text("gm") != "gm" && edits.set_gm(id, "gm").empty())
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

void RealmSession::save_soon()
{
    if (_saves)
        _saves->save_soon();
}

void RealmSession::traded(int giver, int taker)
{
    for (int peer : {giver, taker})
        if (RealmPlayer* player = this->player(peer))
            player->is_dirty = player->has_traded = true;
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
    login_event(peer, account, admission().peer_address(peer), outcome);
}

// Sessions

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
        auto played = static_cast<std::int64_t>(unix_time() - player->since);
        player->character.set("played", player->character["played"].long_whole() + played);
        bags.leaves(*player);
        _saves->save_traders(); // what they took lies on the street no more
        character = stored_character(*player, true);
        // Who is sent away still stands there for a moment. What he drops now would exist twice.
        if (PlayerCharacter* figure = world_of(*this).find_player(peer))
            bag_of(*figure)->server_detach();
    }
    std::erase_if(_players, [&](const Owned<RealmPlayer>& other) { return other.get() == player; });
    _saves->give_back(id, character);
}

void RealmSession::send_away(int peer, const std::string& reason)
{
    end(peer);
    kick(peer, reason);
}

void RealmSession::_note_place(RealmPlayer& player) const
{
    const PlayerCharacter* figure = world_of(*this).find_player(player.peer);
    if (!player.is_playing() || !figure || !figure->is_alive() || !map_profile(*this).is_home()
        || session(*this).battleground)
        return;
    Vector3 place = figure->world_position();
    if (place.is_finite() && place.y >= PlayTime::FALL_LIMIT_Y)
        player.character.set("pos", Array{place.x, place.y, place.z});
}

// Not by their group: when the server ends they leave it before the players are saved.
static std::vector<const StreetPickup*> things_in(const GameWorld& world)
{
    std::vector<const StreetPickup*> things;
    for (const Node& node : world.pickups.children())
        if (const auto* thing = dynamic_cast<const StreetPickup*>(&node))
            things.push_back(thing);
    return things;
}

// Files hold the real bag, whatever map is played. What somebody has thrown away stays in there until another takes it
// or he himself leaves.
Record RealmSession::stored_character(RealmPlayer& player, bool is_leaving) const
{
    _note_place(player);
    const ItemCatalog& items = ItemCatalog::of(*this);
    Record character = player.character.deep_copy();
    ItemBag bag(character.array("bag"));
    for (const StreetPickup* thing : things_in(world_of(*this)))
        if (thing->dropped_by == player.peer && !is_leaving)
            bag.put(items.type(thing->item), thing->amount());
    DungeonCarry::leave(items, character);
    return character;
}

AccountStore::Street RealmSession::street() const
{
    AccountStore::Street street{
        format("%s_%d", map_profile(*this).current, tree().keep<CommandLine>().whole("port", NetConfig::DEFAULT_PORT))};
    for (const StreetPickup* thing : things_in(world_of(*this)))
        if (thing->dropped_by != 0 && !player(thing->dropped_by))
            street.things.append(Record{{"item", thing->item}, {"anzahl", thing->amount()}, {"x", thing->position.x},
                {"y", thing->position.y}, {"z", thing->position.z},
                {"bis", std::round(unix_time() + thing->seconds_left())}});
    return street;
}

// What lay there when the last server ended, for whoever wanted it.
void RealmSession::_put_back_things()
{
    for (const Record& thing : _saves->things_on_street(street().server).records())
        if (const double left = thing.number("bis") - unix_time(); left > 0)
            put_back_item(world_of(*this), thing.text("item"), thing.whole("anzahl"),
                {float(thing.number("x")), float(thing.number("y")), float(thing.number("z"))}, left);
}

void RealmSession::leave_world()
{
    if (!is_server_realm())
        return;
    while (!_players.empty())
        end(_players.front()->peer);
    _saves->finish();
}
