// What the owner asks of his inventory. Before any of this runs, the network has checked the sender, the slots, the
// lengths of texts and what the list says a request needs.

#include "base/text.h"
#include "game/looks/figures/char_look.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/item_hooks.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/using_items.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_powers.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/server_hooks.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double NOTICE_READ = 6; // seconds

enum Needs { ACTIVE, ALIVE };

const RemoteCalls PlayerInventory::CALLS = {
    {"_sync", &PlayerInventory::_sync, SERVER},
    {"_sync_gear", &PlayerInventory::_sync_gear, SERVER},
    {"request_bar_clear", &PlayerInventory::request_bar_clear, OWNER},
    {"request_bar_set", &PlayerInventory::request_bar_set, OWNER},
    {"request_bar_swap", &PlayerInventory::request_bar_swap, OWNER},
    {"request_drop", &PlayerInventory::request_drop, OWNER, {.needs = ALIVE}},
    {"request_equip_to", &PlayerInventory::request_equip_to, OWNER, {.needs = ALIVE}},
    {"request_gear_move", &PlayerInventory::request_gear_move, OWNER},
    {"request_move", &PlayerInventory::request_move, OWNER},
    {"request_unequip", &PlayerInventory::request_unequip, OWNER},
    {"request_use", &PlayerInventory::request_use, OWNER},
};

bool PlayerInventory::_may_run(int needs) const
{
    return !is_server() || (_active && (needs != ALIVE || _player.is_alive()));
}

// Moving things

void PlayerInventory::request_move(BagSlot from, BagSlot to)
{
    BagEntry source = _bag[from], target = _bag[to];
    if (from == to || source.is_empty())
        return;
    // Stacks that belong to the character stay apart from others: else they could be given away after all.
    if (source.item() == target.item() && source.is_bound() == target.is_bound()) {
        int total = source.count() + target.count(), kept = std::min(total, _type(source).max_stack);
        target.set_count(kept);
        source.set_count(total - kept);
    } else {
        Array stored = _bag.stored();
        stored.swap(from, to);
    }
    server_changed();
}

void PlayerInventory::request_bar_set(BarSlot slot, Text<64> id)
{
    if (count_item(id) == 0 || _items().type(id).kind == ItemKind::NONE)
        return;
    _bar.set(slot, id);
    server_changed();
}

void PlayerInventory::request_bar_swap(BarSlot a, BarSlot b)
{
    _bar.swap(a, b);
    server_changed();
}

void PlayerInventory::request_bar_clear(BarSlot slot)
{
    _bar.set(slot, "");
    server_changed();
}

void PlayerInventory::request_drop(BagSlot slot)
{
    BagEntry entry = _bag[slot];
    ItemHooks& uses = tree().keep<ItemHooks>();
    if (entry.is_empty())
        return;
    if (!_type(entry).can_drop() || entry.is_bound() || !uses.drop || !uses.drop(_player, entry.item(), entry.count()))
        return _player.play_sound("empty_click");
    ServerHooks::tell(*this, "drop", {ServerHooks::describe(&_player), entry.item(), entry.count()});
    entry.clear();
    server_changed();
}

// Using things

void PlayerInventory::request_use(Source source, BagSlot index)
{
    const bool in_bar = source == Source::BAR;
    if (in_bar && index >= BAR_SIZE)
        return;
    const ItemType& type = _items().type(in_bar ? bar_item(index) : _bag[index].item());
    // A bar slot only names an item: what was given away meanwhile can't be used from there.
    if (!type.is_known() || count_item(type.id) == 0)
        return;
    if (const std::string refusal = why_not(_player, type); !refusal.empty())
        return _player.notice(refusal);
    if (traits_of(type.kind).is_used_at_once())
        return _use_at_once(type, source, index);
    if (in_bar)
        return;
    if (!type.gear_slots().empty())
        _equip(_bag[index], "");
    else if (type.art == "freischaltung")
        _unlock_wardrobe(type);
    else if (type.art == "zugang")
        _use_pass(type);
    else if (int free = _bar_slot_of(""); _bar_slot_of(type.id) < 0 && type.belongs_on_bar() && free >= 0) {
        _bar.set(free, type.id);
        server_changed();
    }
}

void PlayerInventory::_use_at_once(const ItemType& type, Source source, int index)
{
    const auto& hooks = tree().keep<ItemHooks>().at_once;
    const auto hook = hooks.find(type.kind);
    if (!_player.is_alive() || !(hook != hooks.end() ? hook->second(_player, type) : _player.powers.server_use(type))) {
        if (type.kind == ItemKind::BANDAGE) // of the others his own machine knows why not
            _player.play_sound("empty_click");
        return;
    }
    if (traits_of(type.kind).use == ItemUse::USED_UP)
        server_remove(type.id, 1);
    else if (type.kind == ItemKind::CLOAK && type.binds_on_use) // the others never bind themselves
        _bind(type, source, index);
}

void PlayerInventory::_bind(const ItemType& type, Source source, int index)
{
    auto is_it = [&](const BagEntry& entry) { return entry.item() == type.id && !entry.is_bound(); };
    std::vector<BagEntry> entries = _bag.entries();
    auto entry = source == Source::BAG && _bag[index].item() == type.id
        ? entries.begin() + index
        : std::find_if(entries.begin(), entries.end(), is_it);
    if (entry == entries.end() || !is_it(*entry))
        return;
    entry->set_bound(true);
    server_changed();
    // First he reads what ends his disguise.
    call_after(NOTICE_READ,
        [this, text = format("%s ist jetzt auf dich geprägt.", type.name)] { _player.notice(text, "pickup_ammo"); });
}

void PlayerInventory::_use_pass(const ItemType& type)
{
    ItemHooks& uses = tree().keep<ItemHooks>();
    if (type.unlocks.empty() || !uses.has_access || !uses.give_access)
        return;
    if (uses.has_access(_player, type.unlocks))
        return _player.notice("Du hast diesen Zugang schon. Der Schein bleibt erhalten.");
    if (uses.give_access(_player, type.unlocks)) {
        std::string name = type.name;
        server_remove(type.id, 1);
        _player.notice(format("%s benutzt. Der Zugang ist freigeschaltet.", name), "pickup_ammo");
    }
}

void PlayerInventory::_unlock_wardrobe(const ItemType& type)
{
    if (RealmSession::of(*this).looks.server_unlock_wardrobe(_player.peer_id, type.wardrobe_unlocks) == 0)
        return _player.notice("Das hast du schon freigeschaltet. Das Item bleibt erhalten.");
    server_remove(type.id, 1);
    _player.notice(format("%s freigeschaltet. Anlegen im Charfenster unter Kleidung.", type.name), "pickup_ammo");
}

// Wearing things

void PlayerInventory::request_equip_to(BagSlot slot, GearSlot gear_slot)
{
    BagEntry entry = _bag[slot];
    const ItemType& type = _type(entry);
    if (type.gear_slots().empty())
        return;
    if (const std::string refusal = why_not(_player, type); !refusal.empty())
        return _player.notice(refusal);
    _equip(entry, gear_slot);
}

void PlayerInventory::_equip(BagEntry entry, std::string_view wanted)
{
    const ItemType& type = _type(entry);
    std::string target;
    for (const std::string& slot : type.gear_slots())
        if (target.empty() && !_gear.has(slot) && (wanted.empty() || slot == wanted))
            target = slot;
    if (target.empty())
        return _player.notice("Dafür ist kein Platz frei. Lege erst das andere Teil ab (Charfenster, Reiter Anlegen).");
    bool has_hologram = false;
    for (const Value& worn : _gear.values()) {
        std::string item = worn.record().text("i");
        if (type.is_unique && item == type.id)
            return;
        has_hologram |= _items().type(item).art == "hologramm";
    }
    Record look = CharLook::decode(_player.look_text);
    if (!type.sight.empty() && look.whole("helm", -1) < 0)
        return _player.notice("Das passt nur an einen Helm. Setze zuerst den Helm auf (Charfenster, Kleidung).");
    if (type.art == "hologramm" && has_hologram)
        return _player.notice("Es kann nur ein Hologramm Generator angelegt sein. Lege erst den anderen ab.");
    if (type.is_cap && look.is_empty())
        return _player.notice("Die Mütze passt nur auf eine Mann- oder Frau-Figur (Charfenster).");

    bool was_bound = entry.is_bound(), is_bound = was_bound || type.binds_on_use;
    entry.set_count(entry.count() - 1);
    _gear.set(target, Record{{"i", type.id}, {"b", is_bound}});
    server_changed();
    _player.notice(
        format("%s angelegt%s.", type.name, is_bound && !was_bound ? " (jetzt auf dich geprägt)" : ""), "pickup_ammo");
}

void PlayerInventory::request_gear_move(GearSlot from, GearSlot to)
{
    std::vector<std::string> slots = _items().type(gear_item(from)).gear_slots();
    if (!_gear.has(from) || _gear.has(to) || from == to || std::find(slots.begin(), slots.end(), to) == slots.end())
        return;
    _gear.set(to, _gear[from]);
    _gear.remove(from);
    server_changed();
}

void PlayerInventory::request_unequip(GearSlot gear_slot)
{
    if (!_gear.has(gear_slot))
        return;
    Record worn = _gear.record(gear_slot), character = RealmSession::of(*this).char_of(_player.peer_id);
    for (BagEntry& entry : _bag.entries())
        if (entry.is_empty()) {
            if (character.has("zr_real") && !DungeonCarry::keep_taken_off(character, worn.text("i"), worn.flag("b")))
                break;
            entry.put(worn.text("i"), 1, worn.flag("b"));
            _gear.remove(gear_slot);
            server_changed();
            return _player.notice(format("%s abgelegt.", _items().item_name(entry.item())), "ui_click");
        }
    _player.notice("Der Rucksack ist voll.");
}
