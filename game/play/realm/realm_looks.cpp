#include "game/play/realm/realm_looks.h"

#include "base/calendar.h"
#include "base/german.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sternbilder.h"
#include "game/core/game_world.h"
#include "game/core/notices.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/figures/char_look.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

const RemoteCalls RealmLooks::CALLS = {
    {"_sync_andenken", &RealmLooks::_sync_andenken, SERVER},
    {"_sync_effekt", &RealmLooks::_sync_effekt, SERVER},
    {"_sync_look", &RealmLooks::_sync_look, SERVER},
    {"request_andenken_effekt", &RealmLooks::request_andenken_effekt, ANYONE, {.most_per_second = 5}},
    {"request_andenken_slot", &RealmLooks::request_andenken_slot, ANYONE, {.most_per_second = 10}},
    {"request_look_slot", &RealmLooks::request_look_slot, ANYONE, {.most_per_second = 10}},
    {"request_look_trait", &RealmLooks::request_look_trait, ANYONE, {.most_per_second = 10}},
};

RealmLooks::RealmLooks(RealmSession& realm) : Node("Looks"), _realm(realm) { answers(CALLS); }

// Client

void RealmLooks::choose_slot(const std::string& slot, int item)
{
    to_server(&RealmLooks::request_look_slot, slot, item);
}

void RealmLooks::choose_trait(const std::string& key, const std::string& value)
{
    to_server(&RealmLooks::request_look_trait, key, value);
}

void RealmLooks::wear_badges(const std::string& slot, const std::vector<std::string>& ids)
{
    to_server(&RealmLooks::request_andenken_slot, slot, ids);
}

void RealmLooks::use_badge(const std::string& id) { to_server(&RealmLooks::request_andenken_effekt, id); }

void RealmLooks::_sync_look(const Record& wardrobe, const std::string& look)
{
    own_wardrobe = wardrobe;
    own_look = look;
    look_changed();
}

void RealmLooks::_sync_andenken(const std::vector<std::string>& owned, const std::string& worn)
{
    own_badges = owned;
    own_worn = worn;
    badges_changed();
}

void RealmLooks::_sync_effekt(const std::string& id, double active, double, const std::string& text)
{
    const Andenken::Badge* badge = Andenken::of(*this).find(id);
    if (active > 0 && badge && badge->effect == "sternbilder")
        Sternbilder::start_for(world_of(*this), active, text.empty());
    else if (!text.empty())
        show_notice(tree(), text, 6);
}

// Server: wardrobe and look

PlayerCharacter* RealmLooks::_figure(int peer) const { return world_of(*this).find_player(peer); }

int RealmLooks::server_unlock_wardrobe(int peer, const std::string& unlocks)
{
    Record character = _realm.char_of(peer);
    if (character.is_empty())
        return 0;
    const CharRules& rules = tree().keep<CharRules>();
    Record wardrobe = character.make_record("garderobe");
    int added = 0;
    for (const std::string& unlock : split_list(unlocks)) {
        std::vector<std::string> sides = split(unlock, ':');
        std::string slot(trimmed(sides[0]));
        int item = -1;
        std::vector<int> known = rules.unlocked(wardrobe, slot);
        if (sides.size() != 2 || !read_whole(sides[1], item) || item < 0 || !CharRules::is_player_slot(slot)
            || std::find(known.begin(), known.end(), item) != known.end())
            continue;
        wardrobe.make_array(slot).append(item);
        ++added;
    }
    if (added > 0) {
        _realm.mark_dirty(peer);
        _send_look(peer);
    }
    return added;
}

Record RealmLooks::effective_wardrobe(int peer) const
{
    Record wardrobe = _realm.char_of(peer).record("garderobe").deep_copy();
    if (wardrobe_from_quests)
        for (const auto& [slot, items] : wardrobe_from_quests(peer))
            for (const Value& item : items.array()) {
                std::vector<int> known;
                for (const Value& other : wardrobe.make_array(slot))
                    known.push_back(other.whole());
                if (std::find(known.begin(), known.end(), item.whole()) == known.end())
                    wardrobe.array(slot).append(item);
            }
    return tree().keep<CharRules>().decorate(wardrobe);
}

void RealmLooks::_store_look(RealmPlayer& player, const Record& look)
{
    std::string text = CharLook::encode(look);
    player.character.set("look", text);
    _realm.mark_dirty(player.peer);
    if (PlayerCharacter* figure = _figure(player.peer))
        figure->look_text = text;
    _send_look(player.peer);
}

void RealmLooks::_send_look(int peer)
{
    to_peer(peer, &RealmLooks::_sync_look, effective_wardrobe(peer), _realm.char_of(peer).text("look"));
}

void RealmLooks::request_look_slot(Caller caller, Text<16> slot, int item)
{
    RealmPlayer* player = _realm.player(caller.peer);
    if (!player || !CharRules::valid_sex(player->character.text("sex")))
        return;
    if (!tree().keep<CharRules>().slot_allowed(effective_wardrobe(caller.peer), slot, item))
        return _send_look(caller.peer);
    Record look = CharLook::decode(player->character.text("look"));
    look.set(slot, item);
    _store_look(*player, look);
}

void RealmLooks::request_look_trait(Caller caller, Text<16> key, Text<16> value)
{
    RealmPlayer* player = _realm.player(caller.peer);
    if (!player || !CharRules::valid_sex(player->character.text("sex")))
        return;
    if (!tree().keep<CharRules>().trait_allowed(effective_wardrobe(caller.peer), key, value))
        return _send_look(caller.peer);
    Record look = CharLook::decode(player->character.text("look"));
    if (value.empty() || (key == "hair" && Value(value).whole() < 0))
        look.remove(key);
    else if (key == "hair")
        look.set(key, Value(value).whole());
    else
        look.set(key, lower_case(value));
    _store_look(*player, look);
}

void RealmLooks::server_sync_sight(int peer)
{
    RealmPlayer* player = _realm.player(peer);
    if (!player || !_figure(peer) || !CharRules::valid_sex(player->character.text("sex")))
        return;
    const ItemCatalog& items = ItemCatalog::of(*this);
    Record gear = player->character.record("ausruestung");
    std::string sight = items.type(gear.record("brille").text("i")).sight;
    int sight_index = sight.empty() ? -1
        : sight == "nacht"          ? 0
        : sight == "waerme"         ? 1
        : sight == "nacht,waerme"   ? 2
                                    : 3;
    int cap_index = items.type(gear.record("kopf").text("i")).is_cap ? 0 : -1;
    Record look = CharLook::decode(player->character.text("look"));
    if (look.is_empty() || (look.whole("sicht", -1) == sight_index && look.whole("muetze", -1) == cap_index))
        return;
    look.set("sicht", sight_index);
    look.set("muetze", cap_index);
    _store_look(*player, look);
}

// Server: badges

std::string RealmLooks::patch_text(const Record& character) const
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    std::string text = Andenken::encode(character.record("andenken"));
    for (const std::string& slot : gear_place("brust")->slots)
        if (const ItemType& type = items.type(character.record("ausruestung").record(slot).text("i"));
            type.art == "hologramm")
            return text + HoloGenerator{type.id, items.works_here(type)}.written();
    return text;
}

void RealmLooks::server_sync_holo(int peer)
{
    if (PlayerCharacter* figure = _figure(peer); figure && _realm.player(peer))
        figure->patch_text = patch_text(_realm.char_of(peer));
}

bool RealmLooks::server_add_andenken(int peer, const std::string& id)
{
    Record character = _realm.char_of(peer);
    if (character.is_empty() || !Andenken::of(*this).grant(character.make_record("andenken"), id))
        return false;
    _realm.mark_dirty(peer);
    server_sync_holo(peer);
    _send_badges(peer);
    return true;
}

void RealmLooks::_send_badges(int peer)
{
    Record badges = _realm.char_of(peer).record("andenken");
    to_peer(peer, &RealmLooks::_sync_andenken, badges.array("besitz").texts(), Andenken::encode(badges));
    for (const auto& [id, effect] : badges.record("effekte"))
        if (double left = effect.record().number("bis") - unix_time(); left > 1)
            _send_effect(peer, id, left, 0, "");
}

void RealmLooks::send_all(int peer)
{
    _send_look(peer);
    _send_badges(peer);
}

void RealmLooks::request_andenken_slot(Caller caller, Text<16> slot, const std::vector<std::string>& ids)
{
    Record character = _realm.char_of(caller.peer);
    if (character.is_empty())
        return;
    if (Andenken::of(*this).set_slot(character.make_record("andenken"), slot, ids)) {
        _realm.mark_dirty(caller.peer);
        server_sync_holo(caller.peer);
    }
    _send_badges(caller.peer);
}

void RealmLooks::_send_effect(int peer, const std::string& id, double active, double pause, const std::string& text)
{
    to_peer(peer, &RealmLooks::_sync_effekt, id, active, pause, text);
}

void RealmLooks::request_andenken_effekt(Caller caller, Text<64> id)
{
    Record record = _realm.char_of(caller.peer).record("andenken");
    const Andenken::Badge* badge = Andenken::of(*this).find(id);
    std::vector<std::string> owned = record.array("besitz").texts();
    if (!badge || badge->effect.empty() || std::find(owned.begin(), owned.end(), id) == owned.end())
        return;
    auto minutes = [](double seconds) { return minutes_and_seconds(seconds) + " Min."; };
    double now = unix_time();
    Record effect = record.record("effekte").record(id);
    double active = std::max(effect.number("bis") - now, 0.0), pause = std::max(effect.number("kuehl") - now, 0.0);
    if (active > 0)
        return _send_effect(
            caller.peer, id, active, pause, format("Der Effekt läuft schon (noch %s).", minutes(active)));
    if (pause > 0)
        return _send_effect(
            caller.peer, id, 0, pause, format("%s braucht noch %s Pause.", badge->name, minutes(pause)));
    const DayCycle* day = world_of(*this).part<DayCycle>();
    if (badge->effect == "sternbilder" && day && day->darkness_by_clock() < Darkness::NIGHT)
        return _send_effect(caller.peer, id, 0, 0, "Es ist zu hell, um Sterne zu sehen. Versuche es nachts.");
    double length = badge->effect_seconds, both = length + badge->effect_pause;
    record.make_record("effekte").set(id, Record{{"bis", now + length}, {"kuehl", now + both}});
    _realm.mark_dirty(caller.peer);
    _send_effect(caller.peer, id, length, both,
        format("Die Sternbilder erscheinen vor deinem geistigen Auge. Nur du siehst sie. (%s)", minutes(length)));
}
