#pragma once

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
    AT_ONCE, // used by selecting its slot, which changes nothing else
    NEVER,
};

inline constexpr int SLOT_COUNT = 10; // of the action bar

const char* item_label(ItemKind kind); // "Gewehr"; empty for none
ItemUse item_use(ItemKind kind);
ItemKind item_kind(int number); // what isn't in the list is NONE
