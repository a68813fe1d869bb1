#pragma once

#include "gui/containers.h"

#include <span>

class ItemTooltip;
class PlayerInventory;

// What a character wears and could put on, to click and drag, for its sheet.

inline constexpr const char* GEAR_LEFT[] = {"kopf", "hals", "brust", "haende", "finger_1"};
inline constexpr const char* GEAR_RIGHT[] = {"brille", "umhang", "hose", "stiefel", "finger_2"};

// A column of worn items; "brust" stands for its four places.
void add_worn_gear(Control& parent, PlayerInventory& inventory, ItemTooltip& tip, std::span<const char* const> slots);

// The wearable items of the bag.
class GearBag : public Kind<GearBag, Column> {
public:
    GearBag(PlayerInventory& inventory, ItemTooltip& tip);

private:
    void _refresh();

    PlayerInventory& _inventory;
    ItemTooltip& _tip;
    Flow* _cells = nullptr;
    Control* _nothing = nullptr;
};
