#pragma once

#include "gui/containers.h"

class ItemTooltip;
class PlayerInventory;

// What a character wears and could put on, to click and drag, for its sheet.

// The worn items in two columns beside the figure over which it lies.
class WornGear : public Kind<WornGear> {
public:
    WornGear(PlayerInventory& inventory, ItemTooltip& tip);
};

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
