#pragma once

#include "base/value.h"

class ItemCatalog;

// On the dungeon map and the time-travel map a character plays with a bag of its own. What comes along, what that
// costs, and what is left of it afterwards depends on the item's dungeon mode.
//
// Meanwhile the character's record holds the real bag and bar under "zr_real", what was taken along under "zr_taken",
// and what is still to be handed over under "zr_pending". None of them is ever stored.
namespace DungeonCarry {
void enter(const ItemCatalog& items, Record character, bool with_sling); // in place of the real bag an empty one
void take_along(const ItemCatalog& items, Record character, std::string_view map);
// Pays for what was used up from the real bag and the hidden store; what is left of it, item to count.
Record settle(const Record& character, const Array& real_bag, Record hidden);
void new_life(Record character);                        // after a death: what is left of it is handed over again
void leave(const ItemCatalog& items, Record character); // back to the real bag
// Worn gear is the character's own on every map. Taken off there it belongs into the real bag too; false: no room.
bool keep_taken_off(Record character, const std::string& item, bool is_bound);
void bind_again(Record character); // what was handed over, as it is in the real bag
void not_received(Record character, const std::string& item, int missing); // had no room: costs nothing later
} // namespace DungeonCarry
