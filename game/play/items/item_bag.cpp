#include "game/play/items/item_bag.h"

#include "game/play/items/item_type.h"

#include <algorithm>

void BagEntry::put(const std::string& item, int count, bool bound)
{
    _stored.clear();
    _stored.set("i", item);
    _stored.set("n", count);
    set_bound(bound);
}

void BagEntry::set_count(int count)
{
    if (count > 0)
        _stored.set("n", count);
    else
        _stored.clear();
}

void BagEntry::set_bound(bool bound)
{
    if (bound)
        _stored.set("b", true);
    else
        _stored.remove("b");
}

ItemBag::ItemBag() { _stored.resize(SIZE, Record()); }

std::vector<BagEntry> ItemBag::entries() const
{
    std::vector<BagEntry> entries;
    for (Record& stored : _stored.records())
        entries.emplace_back(std::move(stored));
    return entries;
}

int ItemBag::count(std::string_view item) const
{
    int sum = 0;
    for (const BagEntry& entry : entries())
        sum += !item.empty() && entry.item() == item ? entry.count() : 0;
    return sum;
}

Record ItemBag::counts() const
{
    Record counts;
    for (const BagEntry& entry : entries())
        if (!entry.is_empty())
            counts.set(entry.item(), counts.whole(entry.item()) + entry.count());
    return counts;
}

int ItemBag::put(const ItemType& type, int amount)
{
    int left = std::max(amount, 0);
    // A bound stack stays as it is: what is added could else never be given away.
    for (BagEntry& entry : entries())
        if (entry.item() == type.id && !entry.is_bound() && !entry.is_empty()) {
            int fits = std::clamp(type.max_stack - entry.count(), 0, left);
            entry.set_count(entry.count() + fits);
            left -= fits;
        }
    for (BagEntry& entry : entries())
        if (entry.is_empty() && left > 0) {
            entry.put(type.id, std::min(type.max_stack, left));
            left -= entry.count();
        }
    return std::max(amount, 0) - left;
}

int ItemBag::take(std::string_view item, int amount)
{
    int left = std::max(amount, 0);
    for (int slot = _stored.size() - 1; slot >= 0 && left > 0; --slot)
        if (BagEntry entry = (*this)[slot]; !entry.is_empty() && entry.item() == item) {
            int taken = std::min(entry.count(), left);
            entry.set_count(entry.count() - taken);
            left -= taken;
        }
    return std::max(amount, 0) - left;
}

int ItemBag::space_for(const ItemType& type) const
{
    int sum = 0;
    for (const BagEntry& entry : entries())
        if (entry.is_empty() || (entry.item() == type.id && !entry.is_bound()))
            sum += std::max(type.max_stack - entry.count(), 0);
    return sum;
}

int ItemBag::allowed(const ItemType& type, int amount, const Record& gear, bool worn_counts_as_unique) const
{
    if (!type.is_known())
        return 0;
    int carried = count(type.id), worn = 0;
    for (const Value& entry : gear.values())
        worn += entry.record().text("i") == type.id;
    if (type.is_unique)
        amount = carried + (worn_counts_as_unique ? worn : 0) > 0 ? 0 : std::min(amount, 1);
    if (type.max_owned > 0)
        amount = std::min(amount, type.max_owned - carried - worn);
    return std::max(amount, 0);
}
