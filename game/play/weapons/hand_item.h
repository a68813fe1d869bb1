#pragma once

#include "game/core/item_kinds.h"

#include <string>

// What the player's hands do in this step. Nothing is pressed while a window is open.
struct HandWish {
    bool shoots = false, starts_shooting = false;
    bool aims = false, starts_aiming = false; // the second use
    double aim_pull = 0;                      // of a trigger that is pulled half
    bool reloads = false;
};

// How one or several kinds are used, on their owner's machine. PlayerHands has a row for each.
class HandItem {
public:
    virtual ~HandItem() = default;
    virtual void update(const HandWish& wish, double seconds) = 0; // each step while held; slowed people get less time
    virtual void put_away() {}
    virtual std::string slot_info(ItemKind) const { return ""; }
};
