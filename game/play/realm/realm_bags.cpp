#include "game/play/realm/realm_bags.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "scene/tree.h"

static constexpr double COMPANION_CARRY_TIME = 120, HOMEWARD_TIME = 120;

RealmBags::RealmBags(RealmSession& realm) : Node("Bags"), _realm(realm) {}

void RealmBags::prepare(RealmPlayer& player)
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    const MapProfile& map = map_profile(*this);
    if (session(*this).battleground) {
        player.bag_copy = player.character.array("bag").deep_copy();
        player.bar_copy = player.character.array("bar").deep_copy();
        player.gear_copy = player.character.record("ausruestung").deep_copy();
    } else if (map.is_zeitreise())
        DungeonCarry::enter(items, player.character, true);
    else if (map.is_dungeon()) {
        DungeonCarry::enter(items, player.character, false);
        DungeonCarry::take_along(items, player.character, map.current);
    }
}

void RealmBags::attach(PlayerCharacter& figure)
{
    if (session(*this).battleground)
        return reset(figure);
    bag_of(figure)->server_attach(_realm.char_of(figure.peer_id));
    _give_pending(figure);
}

void RealmBags::_give_pending(PlayerCharacter& figure)
{
    Record character = _realm.char_of(figure.peer_id), pending = character.record("zr_pending");
    character.remove("zr_pending");
    for (const auto& [item, count] : pending)
        if (int added = bag_of(figure)->server_add(item, count.whole()); added < count.whole())
            DungeonCarry::not_received(character, item, count.whole() - added);
    if (!pending.is_empty()) {
        DungeonCarry::bind_again(character);
        bag_of(figure)->server_changed();
    }
}

void RealmBags::new_life(PlayerCharacter& figure)
{
    Record character = _realm.char_of(figure.peer_id);
    if (!character.has("zr_real"))
        return;
    DungeonCarry::new_life(character);
    bag_of(figure)->server_clear_all();
    _give_pending(figure);
}

void RealmBags::reset(PlayerCharacter& figure)
{
    RealmPlayer* player = _realm.player(figure.peer_id);
    if (!player || player->bag_copy.size() == 0)
        return;
    player->character.set("bag", player->bag_copy.deep_copy());
    player->character.set("bar", player->bar_copy.deep_copy());
    player->character.set("ausruestung", player->gear_copy.deep_copy());
    PlayerInventory& inventory = *bag_of(figure);
    inventory.server_attach(player->character);
    for (const char* art : {"gewehr", "lampe"})
        if (const ItemType& basic = ItemCatalog::of(*this).first_of_art(art);
            basic.is_known() && inventory.count(basic.kind) == 0)
            inventory.server_add(basic.id, 1);
}

std::string RealmBags::give_to_keep(PlayerCharacter& figure, const std::string& item, int amount)
{
    Record character = _realm.char_of(figure.peer_id);
    if (character.is_empty() || amount <= 0)
        return "";
    if (item.starts_with("andenken:")) {
        std::string badge = item.substr(9);
        return _realm.looks.server_add_andenken(figure.peer_id, badge)
            ? "Abzeichen: " + Andenken::of(*this).display_name(badge)
            : "";
    }
    const ItemType& type = ItemCatalog::of(*this).type(item);
    if (!type.is_known())
        return "";
    _realm.mark_dirty(figure.peer_id);
    PlayerInventory& inventory = *bag_of(figure);
    bool is_inside = character.has("zr_real");
    // What enters the bag here counts as brought along, so leaving doesn't take it away.
    auto give_here = [&](const char* mode, int count) {
        int added = inventory.server_add(item, count);
        Record taken = character.make_record("zr_taken").make_record(mode);
        taken.set(item, taken.whole(item) + added);
    };
    if (type.dungeon_mode == "nur") {
        Record hidden = character.make_record("dungeon_items");
        hidden.set(item, hidden.whole(item) + amount);
        if (is_inside)
            give_here("nur", amount);
        return "";
    }
    if (type.dungeon_mode == "verfaellt" || type.dungeon_mode == "wird_zu") {
        inventory.server_add(item, amount);
        return "";
    }
    int added = 0;
    if (is_inside) {
        ItemBag real(character.record("zr_real").array("bag"));
        added = real.put(type, real.allowed(type, amount, character.record("ausruestung")));
        if (type.dungeon_mode == "ueberall" && added > 0 && type.allowed_in_dungeon(map_profile(*this).current))
            give_here("ueberall", added);
    } else
        added = inventory.server_add(item, amount);
    return added < amount
        ? format("Deine Tasche in Wendelmoor ist voll: %d× %s bleibt hier.", amount - added, type.name)
        : "";
}

void RealmBags::store_pause(int peer, const char* key, double until)
{
    if (Record character = _realm.char_of(peer); !character.is_empty() && !session(*this).battleground) {
        character.set(key, until);
        _realm.mark_dirty(peer);
    }
}

void RealmBags::store_companion(int peer, double seconds_left, const std::string& look)
{
    Record character = _realm.char_of(peer);
    if (character.is_empty() || seconds_left <= 0)
        return;
    character.set("zorize_carry", seconds_left);
    character.set("zorize_carry_until", unix_time() + COMPANION_CARRY_TIME);
    character.set("zorize_carry_look", look);
    _realm.mark_dirty(peer);
}

RealmBags::Companion RealmBags::take_companion(int peer)
{
    Record character = _realm.char_of(peer);
    if (character.is_empty())
        return {};
    Companion companion{character.number("zorize_carry"), character.text("zorize_carry_look")};
    bool is_in_time = unix_time() <= character.number("zorize_carry_until");
    character.set("zorize_carry", 0.0);
    character.set("zorize_carry_until", 0.0);
    character.set("zorize_carry_look", "");
    return is_in_time && companion.seconds > 0 ? companion : Companion{};
}

void RealmBags::leaves(RealmPlayer& player)
{
    if (!map_profile(*this).is_home() && !session(*this).battleground)
        player.character.set("heimweg_bis", unix_time() + HOMEWARD_TIME);
}

bool RealmBags::has_just_come_home(int peer)
{
    Record character = _realm.char_of(peer);
    const double until = character.number("heimweg_bis");
    character.remove("heimweg_bis");
    return unix_time() <= until;
}
