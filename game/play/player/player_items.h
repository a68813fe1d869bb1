#pragma once

#include "game/core/item_kinds.h"
#include "game/play/items/worn_gear.h"

#include <string_view>

// What bag and worn gear mean for moving, shooting and throwing. This class answers for those who have neither: bots,
// and everybody on a server without accounts.
class PlayerItems {
public:
    virtual ~PlayerItems() = default;

    virtual GearBonus bonus(BonusStat) const { return {}; } // of all that is worn and works here
    virtual double regeneration(double) const { return 0; } // health a second, that long after the last damage
    double factor(BonusStat stat) const { return 1 + bonus(stat).percent / 100; }

    virtual bool is_active() const { return false; }
    virtual int count(ItemKind) const { return 0; }
    virtual bool has_usable(ItemKind) const { return false; } // one that the level allows
    // Server: one piece, if named that one of its kind.
    virtual bool take(ItemKind, std::string_view = {}) { return false; }
    virtual ItemKind in_bar(int) const { return ItemKind::NONE; }
    virtual bool is_bar_slot_filled(int) const { return false; } // a piece of what lies there is left in the bag
};
