#include "game/play/realm/realm_characters.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/realm_terms.h"
#include "game/play/session/admission.h"
#include "net/network.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <cstdlib>

const RemoteCalls RealmCharacters::CALLS = {
    {"_chars", &RealmCharacters::_chars, SERVER, {.delivery = BULK}},
    {"_message", &RealmCharacters::_message, SERVER, {.delivery = BULK}},
    {"request_create_char", &RealmCharacters::request_create_char, ANYONE, {.most_per_second = 2}},
    {"request_delete_char", &RealmCharacters::request_delete_char, ANYONE, {.most_per_second = 2}},
    {"request_play", &RealmCharacters::request_play, ANYONE, {.most_per_second = 2}},
    {"request_update_char", &RealmCharacters::request_update_char, ANYONE, {.most_per_second = 2}},
};

RealmCharacters::RealmCharacters(RealmSession& realm) : Node("Characters"), _realm(realm) { answers(CALLS); }

void RealmCharacters::ready() { _realm.admission().player_joined.connect(*this, &RealmCharacters::_player_spawned); }

// Client

void RealmCharacters::create_char(const AccountCharacters::Wanted& wanted)
{
    to_server(
        &RealmCharacters::request_create_char, wanted.name, wanted.figure, wanted.faction, wanted.uniform, wanted.sex);
}

void RealmCharacters::update_char(const std::string& id, int faction, int uniform, const std::string& sex)
{
    to_server(&RealmCharacters::request_update_char, id, faction, uniform, sex);
}

void RealmCharacters::delete_char(const std::string& id) { to_server(&RealmCharacters::request_delete_char, id); }

void RealmCharacters::play_char(const std::string& id)
{
    played_char_id = id;
    to_server(&RealmCharacters::request_play, id);
}

void RealmCharacters::_chars(const Array& characters) { chars_changed(characters); }
void RealmCharacters::_message(const std::string& text) { message(text); }

// Server

void RealmCharacters::send_message(int peer, const std::string& text)
{
    to_peer(peer, &RealmCharacters::_message, text);
}

bool RealmCharacters::_may_change(const RealmPlayer* player) const
{
    return player && !player->is_playing() && !session(*this).battleground && !player->must_choose_password();
}

bool RealmCharacters::_is_full(int faction) const
{
    int count = 0; // without figures whose player has just been sent away
    for (int peer : network().peers())
        if (const RealmPlayer* other = _realm.player(peer); other && other->is_playing())
            count += other->character.whole("faction") == faction;
    return count >= Teams::MAX_PLAYERS_PER_TEAM;
}

// Whoever is refused a new character tries another name at once; the list would take him away from that page.
template<class Work>
Task<> RealmCharacters::_change(int peer, Work work, std::string outcome, bool is_new)
{
    int number = _realm.player(peer)->number;
    Task<AccountStore::Changed> changing
        = _realm.in_store([id = _realm.player(peer)->id(), work](AccountStore& store) { return work(store, id); });
    AccountStore::Changed changed = co_await changing;
    RealmPlayer* player = _realm.player(peer, number);
    if (!player)
        co_return;
    _realm.refresh(*player, changed.account);
    if (!changed.problem.empty())
        send_message(peer, changed.problem);
    else if (!outcome.empty())
        _realm.tell_login(peer, AccountRules::rufmark(player->account), outcome);
    if (changed.problem.empty() || !is_new)
        to_peer(peer, &RealmCharacters::_chars, CharacterRecord::summaries(player->account));
}

void RealmCharacters::request_create_char(
    Caller caller, Text<64> name, Text<128> figure, int faction, int uniform, Text<8> sex)
{
    if (!_may_change(_realm.player(caller.peer)))
        return;
    if (!CharRules::valid_sex(sex))
        return send_message(caller.peer, "Bitte Mann oder Frau wählen.");
    AccountCharacters::Wanted wanted{first_letters(name, 32), Admission::allowed_figure(figure), faction, uniform, sex};
    _change(
        caller.peer,
        [wanted](AccountStore& store, const std::string& id) { return AccountCharacters::create(store, id, wanted); },
        format("Charakter %s angelegt", wanted.name), true);
}

void RealmCharacters::request_update_char(Caller caller, Text<32> id, int faction, int uniform, Text<8> sex)
{
    RealmPlayer* player = _realm.player(caller.peer);
    Record character = player ? CharacterRecord::find(player->account, id) : Record();
    if (!_may_change(player) || character.is_empty())
        return;
    int old = character.whole("faction");
    std::string outcome;
    if (faction >= 0 && faction < Teams::COUNT && faction != old) {
        if (_is_full(faction)) {
            send_message(caller.peer,
                format("Fraktion %s ist gerade voll (%d Spieler). Wechsel nicht möglich.", Teams::team_name(faction),
                    Teams::MAX_PLAYERS_PER_TEAM));
            return to_peer(caller.peer, &RealmCharacters::_chars, CharacterRecord::summaries(player->account));
        }
        outcome = format("Charakter %s: Fraktion %s -> %s", character.text("name"), Teams::team_name(old),
            Teams::team_name(faction));
    }
    AccountCharacters::Wanted wanted{"", "", faction, uniform, sex};
    _change(
        caller.peer,
        [wanted, char_id = std::string(id), families = tree().keep<QuestFamilies>()](
            AccountStore& store, const std::string& account_id) {
            return AccountCharacters::update(store, account_id, char_id, wanted, families);
        },
        outcome);
}

void RealmCharacters::request_delete_char(Caller caller, Text<32> id)
{
    RealmPlayer* player = _realm.player(caller.peer);
    Record character = player ? CharacterRecord::find(player->account, id) : Record();
    if (!_may_change(player) || character.is_empty())
        return;
    _change(
        caller.peer,
        [char_id = std::string(id)](AccountStore& store, const std::string& account_id) {
            return AccountCharacters::remove(store, account_id, char_id);
        },
        format("Charakter %s geloescht", character.text("name")));
}

void RealmCharacters::request_play(Caller caller, Text<32> id)
{
    RealmPlayer* player = _realm.player(caller.peer);
    if (!player || player->is_playing() || player->must_choose_password())
        return;
    if (!_realm.terms.ask(*player))
        _play(*player, id);
}

void RealmCharacters::_play(RealmPlayer& player, const std::string& id)
{
    Record character = CharacterRecord::find(player.account, id);
    if (character.is_empty())
        return;
    int faction = character.whole("faction");
    if (_is_full(faction))
        return send_message(player.peer,
            format(
                "Fraktion %s ist gerade voll (%d Spieler).", Teams::team_name(faction), Teams::MAX_PLAYERS_PER_TEAM));
    player.character = character;
    player.since = unix_time();
    _realm.bags.prepare(player);

    bool is_battleground = session(*this).battleground;
    Record info{{"name", character.text("name")}, {"figure", Admission::allowed_figure(character.text("figure"))},
        {"team", faction}, {"uniform", character.whole("uniform")}, {"look", character.text("look")},
        {"patches", _realm.looks.patch_text(character)}, {"key", player.info.text("key")},
        {"device", player.info.text("device")}, {"version", NetConfig::game_version()},
        {"char_id", character.text("id")}, {"account", AccountRules::rufmark(player.account)}};
    if (Array place = character.array("pos"); place.size() == 3 && map_profile(*this).is_home() && !is_battleground)
        info.set("pos",
            Vector3{static_cast<float>(place[0].number()), static_cast<float>(place[1].number()),
                static_cast<float>(place[2].number())});
    _realm.admission().server_realm_enter(player.peer, info);
}

void RealmCharacters::_player_spawned(int peer, const Record&)
{
    PlayerCharacter* figure = world_of(*this).find_player(peer);
    if (!figure || _realm.char_of(peer).is_empty())
        return;
    _realm.experience.show(*figure); // before the bag: items ask for the level
    _realm.bags.attach(*figure);
    if (const char* all = std::getenv("QOVAR_TEST_ANDENKEN"); developer_mode(*this) && all && all == std::string("1"))
        for (const Andenken::Badge& badge : Andenken::of(*this).badges())
            _realm.looks.server_add_andenken(peer, badge.id);
    _realm.looks.send_all(peer);
    figure->admin_level = _realm.gm_level(peer);
}
