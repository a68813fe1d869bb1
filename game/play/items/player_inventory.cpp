#include "game/play/items/player_inventory.h"

#include "game/play/items/quest_loot.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_supplies.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

PlayerInventory::PlayerInventory(PlayerCharacter& player) : Node("Inventory"), _player(player)
{
    answers(CALLS, [this](int needs) { return _may_run(needs); });
    _bar.resize(BAR_SIZE, "");
}

// Both sides

bool PlayerInventory::level_ok(const ItemType& type) const { return _player.state.level >= type.min_level; }

GearBonus PlayerInventory::bonus(BonusStat stat) const { return _items().gear_bonus(_gear, stat); }

double PlayerInventory::regeneration(double seconds_since_damage) const
{
    return _items().regeneration(_gear, seconds_since_damage);
}

int PlayerInventory::count(ItemKind kind) const
{
    int sum = 0;
    for (const BagEntry& entry : _bag.entries())
        sum += _type(entry).kind == kind ? entry.count() : 0;
    return sum;
}

bool PlayerInventory::has_usable(ItemKind kind) const
{
    for (const BagEntry& entry : _bag.entries())
        if (!entry.is_empty() && _type(entry).kind == kind && level_ok(_type(entry)))
            return true;
    return false;
}

bool PlayerInventory::take(ItemKind kind, std::string_view id)
{
    for (int slot = BAG_SIZE - 1; slot >= 0; --slot)
        if (BagEntry entry = _bag[slot];
            !entry.is_empty() && _type(entry).kind == kind && (id.empty() || entry.item() == id))
            return server_remove(entry.item(), 1) > 0;
    return false;
}

ItemKind PlayerInventory::in_bar(int slot) const { return _items().type(bar_item(slot)).kind; }
bool PlayerInventory::is_bar_slot_filled(int slot) const { return count_item(bar_item(slot)) > 0; }

int PlayerInventory::_bar_slot_of(std::string_view id) const
{
    for (int slot = 0; slot < BAR_SIZE; ++slot)
        if (bar_item(slot) == id)
            return slot;
    return -1;
}

// Server

void PlayerInventory::server_attach(Record character)
{
    _bag = ItemBag(character.make_array("bag"));
    _bar = character.make_array("bar");
    _gear = character.make_record("ausruestung");
    for (int slot = 0; slot < BAR_SIZE; ++slot)
        if (_items().type(bar_item(slot)).art == "hologramm")
            _bar.set(slot, "");
    _active = true;
    server_changed();
}

void PlayerInventory::server_detach()
{
    _bag = ItemBag();
    _bar = Array();
    _gear = Record();
    _player.supplies.server_inventory_changed();
    _active = false;
}

int PlayerInventory::server_add(const std::string& id, int amount)
{
    const ItemType& type = _items().type(id);
    int added = _active ? _bag.put(type, _bag.allowed(type, amount, _gear, false)) : 0;
    if (added > 0) {
        _put_on_bar(type);
        server_changed();
        if (const QuestLoot& quests = tree().keep<QuestLoot>(); quests.bag_gained)
            quests.bag_gained(_player.peer_id, id);
    }
    return added;
}

// On the lowest free slot, unless an item of that kind is there already.
bool PlayerInventory::_put_on_bar(const ItemType& type)
{
    int free = _bar_slot_of("");
    if (!type.belongs_on_bar() || free < 0)
        return false;
    for (int slot = 0; slot < BAR_SIZE; ++slot)
        if (in_bar(slot) == type.kind)
            return false;
    _bar.set(free, type.id);
    return true;
}

int PlayerInventory::server_remove(const std::string& id, int amount)
{
    int removed = _bag.take(id, amount);
    if (removed > 0)
        server_changed();
    return removed;
}

void PlayerInventory::server_remove_all(const std::string& id)
{
    if (!_active || id.empty())
        return;
    _bag.take(id, _bag.count(id));
    for (int slot = 0; slot < BAR_SIZE; ++slot)
        if (bar_item(slot) == id)
            _bar.set(slot, "");
    server_changed();
}

void PlayerInventory::server_clear_all()
{
    if (!_active)
        return;
    for (BagEntry& entry : _bag.entries())
        entry.clear();
    for (int slot = 0; slot < BAR_SIZE; ++slot)
        _bar.set(slot, "");
    server_changed();
}

int PlayerInventory::server_unbind_all()
{
    int unbound = 0;
    for (const Value& worn : _gear.values())
        if (Record entry = worn.record(); entry.flag("b")) {
            entry.set("b", false);
            ++unbound;
        }
    for (BagEntry& entry : _bag.entries())
        if (entry.is_bound()) {
            entry.set_bound(false);
            ++unbound;
        }
    server_changed();
    return unbound;
}

void PlayerInventory::server_changed()
{
    _player.supplies.server_inventory_changed();
    RealmSession& realm = RealmSession::of(*this);
    realm.mark_dirty(_player.peer_id);
    to_owner(&PlayerInventory::_sync, _bag.stored(), _bar);
    to_owner(&PlayerInventory::_sync_gear, _gear);
    realm.looks.server_sync_sight(_player.peer_id);
    realm.looks.server_sync_holo(_player.peer_id);
}

// The owner's copy

void PlayerInventory::_sync(const Array& bag, const Array& bar)
{
    bool is_first = !_active;
    Record before = _bag.counts();
    if (!is_server()) {
        _bag = ItemBag(bag);
        _bar = bar;
    }
    _active = true;
    if (!is_first && !_player.battleground)
        for (const auto& [item, count] : _bag.counts())
            if (int more = count.whole() - before.whole(item); more > 0)
                gained(item, more);
    changed();
}

void PlayerInventory::_sync_gear(const Record& gear)
{
    if (is_server())
        return;
    _gear = gear;
    changed();
}
