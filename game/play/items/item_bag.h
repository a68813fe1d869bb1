#pragma once

#include "base/value.h"

#include <algorithm>
#include <string>

class ItemCatalog;
struct ItemType;

// One slot of a bag: a view of the stored record. {} is empty, {"i": id, "n": count, "b": true} a bound stack.
class BagEntry {
public:
    explicit BagEntry(Record stored) : _stored(std::move(stored)) {}

    bool is_empty() const { return _stored.is_empty(); }
    std::string item() const { return _stored.text("i"); }
    int count() const { return std::min(_stored.whole("n"), MOST); }
    bool is_bound() const { return _stored.flag("b"); }

    void put(const std::string& item, int count, bool bound = false);
    void set_count(int count); // 0 empties the slot
    void set_bound(bool bound);
    void clear() { _stored.clear(); }

private:
    static constexpr int MOST = 1'000'000; // whatever somebody wrote into the file
    Record _stored;
};

// A bag as characters store it. A copy is the same bag.
class ItemBag {
public:
    static constexpr int SIZE = 64;

    ItemBag(); // a new one, empty
    explicit ItemBag(Array stored) : _stored(std::move(stored)) {}
    const Array& stored() const { return _stored; }

    BagEntry operator[](int slot) const { return BagEntry(_stored[slot].record()); }
    std::vector<BagEntry> entries() const;
    int count(std::string_view item) const;
    Record counts() const; // item to count

    int put(const ItemType& type, int amount);   // onto unbound stacks first, then into free slots; how many fit
    int take(std::string_view item, int amount); // from the last slot on; how many there were
    int space_for(const ItemType& type) const;

    // What an owner may still get of it: unique items once, others up to their limit. Worn pieces count.
    int allowed(const ItemType& type, int amount, const Record& gear, bool worn_counts_as_unique = true) const;

private:
    Array _stored;
};
