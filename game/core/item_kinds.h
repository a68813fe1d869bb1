#pragma once

#include "game/core/hold.h"

// What a player can hold or use from the action bar. An item of the catalogue is of one kind; many share one.
// The numbers travel between machines: never change them.
enum class ItemKind {
    NONE = -1,
    RIFLE,
    GRENADE,
    LASER,
    FLASHLIGHT,
    DRONE,
    MINE,
    SMOKE,
    BANDAGE,
    QUEST,
    SOCKS,
    GLOWSTICK,
    PISTOL,
    ENERGYBAR,
    HALO,
    FIREWORK,
    ANTIDRONE,
    NOTE,
    SLING,
    SHOCK_BLACK,
    SHOCK_TAN,
    MEDKIT,
    SLOWER,
    PUSHER,
    CLOAK,
    JAMMER,
    LAST = JAMMER
};

enum class ItemUse {
    HELD,    // taken into the hand when its slot is selected
    PLACED,  // so, too; used in the bag, it goes to the ground at once
    AT_ONCE, // used by selecting its slot, which changes nothing else
    USED_UP, // so, too, and there is one fewer
    NEVER,
};

// All that is the same for every item of a kind.
struct ItemTraits {
    const char* label = ""; // "Gewehr"
    const char* art = "";   // in the items' files
    const char* group = ""; // what players read there
    ItemUse use = ItemUse::HELD;
    const char* icon = "";       // for players without a bag
    const char* prop = "small";  // in a figure's hand
    Hold hold = HOLD_ITEM;       // lowered
    bool has_crosshair = false;  // one aims with it
    bool is_counted = false;     // the bar shows how many are left
    const char* shoot_name = ""; // on the buttons of a touch screen
    const char* aim_name = "";

    bool is_held() const { return use == ItemUse::HELD || use == ItemUse::PLACED; }
    bool is_used_at_once() const { return use == ItemUse::AT_ONCE || use == ItemUse::USED_UP; }
};

inline constexpr int SLOT_COUNT = 10; // of the action bar

const ItemTraits& traits_of(ItemKind kind);
ItemKind item_kind(int number); // what isn't in the list is NONE
int hold_for_item(ItemKind item, bool aims);
