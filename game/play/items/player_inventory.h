#pragma once

#include "game/play/items/item_bag.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_items.h"
#include "net/wire_types.h"
#include "scene/signal.h"

class PlayerCharacter;
class RemoteCalls;

// Bag, action bar and worn gear of one player. The server works on the character's record itself, so every change is at
// once one of the stored character; the owner gets a copy after each. Only players with a character have one: bag_of().
class PlayerInventory : public Node, public PlayerItems {
public:
    static constexpr int BAG_SIZE = ItemBag::SIZE, BAR_SIZE = SLOT_COUNT;
    using BagSlot = Whole<0, BAG_SIZE - 1>;
    using BarSlot = Whole<0, BAR_SIZE - 1>;
    using GearSlot = Text<16>;
    enum class Source { BAR, BAG, LAST = BAG };

    explicit PlayerInventory(PlayerCharacter& player);

    Signal<> changed;                // on the owner's machine, after each copy
    Signal<std::string, int> gained; // there too: an item, and how many came

    // --- Both sides ------------------------------------------------------------------------------

    PlayerCharacter& player() const { return _player; }
    const ItemBag& bag() const { return _bag; }
    std::string bar_item(int slot) const { return _bar[slot].text(); }
    const Record& gear() const { return _gear; } // gear slot to {"i": item, "b": bound}
    std::string gear_item(std::string_view slot) const { return _gear.record(slot).text("i"); }
    int count_item(std::string_view id) const { return _bag.count(id); }
    bool level_ok(const ItemType& type) const;

    GearBonus bonus(BonusStat stat) const override;
    double regeneration(double seconds_since_damage) const override;
    bool is_active() const override { return _active; }
    int count(ItemKind kind) const override;
    bool has_usable(ItemKind kind) const override;
    bool take(ItemKind kind, std::string_view id) override;
    ItemKind in_bar(int slot) const override;
    bool is_bar_slot_filled(int slot) const override;

    // --- Server ----------------------------------------------------------------------------------

    void server_attach(Record character);
    void server_detach(); // the character was saved: nothing may leave the bag or enter it any more
    int server_add(const std::string& id, int amount); // how many found room
    int server_remove(const std::string& id, int amount);
    void server_remove_all(const std::string& id);
    void server_clear_all(); // not what is worn
    int server_unbind_all();
    void server_changed();

    // --- From the owner --------------------------------------------------------------------------

    void request_move(BagSlot from, BagSlot to);
    void request_bar_set(BarSlot slot, Text<64> id);
    void request_bar_swap(BarSlot a, BarSlot b);
    void request_bar_clear(BarSlot slot);
    void request_use(Source source, BagSlot index);
    void request_equip_to(BagSlot slot, GearSlot gear_slot);
    void request_gear_move(GearSlot from, GearSlot to);
    void request_unequip(GearSlot gear_slot);
    void request_drop(BagSlot slot);

private:
    static const RemoteCalls CALLS;
    bool _may_run(int needs) const;

    const ItemCatalog& _items() const { return ItemCatalog::of(*this); }
    const ItemType& _type(const BagEntry& entry) const { return _items().type(entry.item()); }
    int _bar_slot_of(std::string_view id) const;
    bool _put_on_bar(const ItemType& type);
    void _equip(BagEntry entry, std::string_view wanted);
    void _use_at_once(const ItemType& type, Source source, int index);
    void _unlock_wardrobe(const ItemType& type);
    void _use_pass(const ItemType& type);
    void _bind(const ItemType& type, Source source, int index);

    void _sync(const Array& bag, const Array& bar);
    void _sync_gear(const Record& gear);

    PlayerCharacter& _player;
    ItemBag _bag;
    Array _bar;
    Record _gear;
    bool _active = false; // attached to a character, or copied from the server
};
