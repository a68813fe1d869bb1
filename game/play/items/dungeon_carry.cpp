#include "game/play/items/dungeon_carry.h"

#include "game/play/items/item_bag.h"
#include "game/play/items/item_catalog.h"

#include <algorithm>

void DungeonCarry::enter(const ItemCatalog& items, Record character, bool with_sling)
{
    if (!character.has("zr_real"))
        character.set("zr_real",
            Record{{"bag", character.array("bag").deep_copy()}, {"bar", character.array("bar").deep_copy()}});
    ItemBag bag;
    Array bar;
    bar.resize(character.array("bar").size(), "");
    if (const ItemType& sling = items.first_of_art("steinschleuder"); with_sling && sling.is_known()) {
        bag[0].put(sling.id, 1);
        bar.set(0, sling.id);
    }
    character.set("bag", bag.stored());
    character.set("bar", bar);
}

void DungeonCarry::take_along(const ItemCatalog& items, Record character, std::string_view map)
{
    Record everywhere, only_here, pending;
    for (const auto& [item, count] : ItemBag(character.record("zr_real").array("bag")).counts())
        if (const ItemType& type = items.type(item); type.dungeon_mode == "ueberall" && type.allowed_in_dungeon(map)) {
            everywhere.set(item, count);
            pending.set(item, count);
        }
    for (const auto& [item, count] : character.record("dungeon_items"))
        if (const ItemType& type = items.type(item); type.dungeon_mode == "nur" && type.allowed_in_dungeon(map)) {
            only_here.set(item, count);
            pending.set(item, pending.whole(item) + count.whole());
        }
    character.set("zr_taken", Record{{"ueberall", everywhere}, {"nur", only_here}});
    character.set("zr_pending", pending);
}

Record DungeonCarry::settle(const Record& character, const Array& real_bag, Record hidden)
{
    Record live = ItemBag(character.array("bag")).counts(), taken = character.record("zr_taken"), held;
    ItemBag real(real_bag);
    for (const auto& [item, count] : taken.record("ueberall")) {
        int left = std::min(count.whole(), live.whole(item));
        real.take(item, count.whole() - left);
        held.set(item, left);
    }
    for (const auto& [item, count] : taken.record("nur")) {
        int left = std::min(count.whole(), live.whole(item)), stored = hidden.whole(item) - (count.whole() - left);
        if (stored > 0)
            hidden.set(item, stored);
        else
            hidden.remove(item);
        held.set(item, left);
    }
    return held;
}

void DungeonCarry::new_life(Record character)
{
    if (!character.has("zr_real") || !character.has("zr_taken"))
        return;
    Record held = settle(character, character.record("zr_real").array("bag"), character.make_record("dungeon_items"));
    Record everywhere, only_here;
    const Record brought = character.record("zr_taken").record("ueberall");
    for (const auto& [item, count] : held)
        (brought.has(item) ? everywhere : only_here).set(item, count);
    character.set("zr_taken", Record{{"ueberall", everywhere}, {"nur", only_here}});
    character.set("zr_pending", held);
}

void DungeonCarry::leave(const ItemCatalog& items, Record character)
{
    if (!character.has("zr_real"))
        return;
    Record real = character.record("zr_real"), hidden = character.record("dungeon_items").deep_copy();
    ItemBag bag(real.array("bag").deep_copy());
    settle(character, bag.stored(), hidden);
    for (const auto& [item, count] : ItemBag(character.array("bag")).counts()) {
        const ItemType &type = items.type(item), &becomes = items.type(type.turns_into);
        if (type.dungeon_mode == "wird_zu")
            bag.put(becomes, bag.allowed(becomes, count.whole(), character.record("ausruestung")));
    }
    Array bar = real.array("bar").deep_copy();
    for (int slot = 0; slot < bar.size(); ++slot)
        if (bag.count(bar[slot].text()) == 0)
            bar.set(slot, "");
    character.set("bag", bag.stored());
    character.set("bar", bar);
    character.set("dungeon_items", hidden);
    for (const char* key : {"zr_real", "zr_taken", "zr_pending"})
        character.remove(key);
}

bool DungeonCarry::keep_taken_off(Record character, const std::string& item, bool is_bound)
{
    // As if it had been brought along: whoever puts it on again, or loses it, has it no longer in the real bag.
    Record taken = character.make_record("zr_taken").make_record("ueberall");
    ItemBag real(character.record("zr_real").array("bag"));
    const int held = std::min(taken.whole(item), ItemBag(character.array("bag")).count(item));
    real.take(item, taken.whole(item) - held); // else each change of clothes would cost a slot
    taken.set(item, held);
    for (BagEntry& entry : real.entries())
        if (entry.is_empty()) {
            entry.put(item, 1, is_bound);
            taken.set(item, held + 1);
            return true;
        }
    return false;
}

void DungeonCarry::bind_again(Record character)
{
    for (const BagEntry& real : ItemBag(character.record("zr_real").array("bag")).entries())
        for (BagEntry& entry : ItemBag(character.array("bag")).entries())
            if (real.is_bound() && entry.item() == real.item())
                entry.set_bound(true);
}

void DungeonCarry::not_received(Record character, const std::string& item, int missing)
{
    for (const char* mode : {"ueberall", "nur"}) {
        Record taken = character.record("zr_taken").record(mode);
        if (!taken.has(item))
            continue;
        int less = std::min(missing, taken.whole(item));
        taken.set(item, taken.whole(item) - less);
        missing -= less;
    }
}
