#include "game/core/item_kinds.h"

namespace {

constexpr bool AIMS = true, COUNTED = true;
constexpr ItemUse HELD = ItemUse::HELD, PLACED = ItemUse::PLACED, AT_ONCE = ItemUse::AT_ONCE,
                  USED_UP = ItemUse::USED_UP;

constexpr ItemTraits NOTHING{"", ItemUse::NEVER, "", "", HOLD_NONE};

// By number.
// clang-format off
constexpr ItemTraits TRAITS[] = {
    {"Gewehr", HELD, "waffe", "rifle", HOLD_RIFLE, AIMS, false, "FEUER", "ZOOM"},
    {"Granate", HELD, "granate", "ball", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
    {"Laser", HELD, "laser", "lamp", HOLD_TOOL, false, false, "LASER"},
    {"Lampe", HELD, "lampe", "lamp", HOLD_TOOL, false, false, "LICHT", "STUFE"},
    {"Drohne", HELD, "drohne", "device", HOLD_DEVICE},
    {"Mine", HELD, "mine", "small", HOLD_ITEM, false, COUNTED, "LEGEN", "AUF-\nHEBEN"},
    {"Rauch", HELD, "rauch", "ball", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
    {"Verband", USED_UP, "verband", "small", HOLD_ITEM, false, COUNTED},
    {"Quest", ItemUse::NEVER, "", "", HOLD_ITEM, false, COUNTED},
    {"Socken", HELD, "socken", "small", HOLD_ITEM, AIMS, false, "WERFEN"},
    {"Knicklicht", HELD, "knicklicht", "small", HOLD_ITEM, AIMS, false, "WERFEN", "KNICKEN"},
    {"Pistole", HELD, "pistole", "pistol", HOLD_PISTOL, AIMS, false, "FEUER"},
    {"Energieriegel", USED_UP, "energieriegel", "small", HOLD_ITEM, false, COUNTED},
    {"Heiligenschein", USED_UP, "heiligenschein"},
    {"Feuerwerk", PLACED, "feuerwerksdose", "small", HOLD_ITEM, false, COUNTED, "ZÜNDEN"},
    {"Anti-Drohne", HELD, "antidrohne", "antidrone", HOLD_RIFLE, false, false, "START", "ZIELEN"},
    {"Notizzettel", AT_ONCE, "notizzettel"},
    {"Steinschleuder", HELD, "steinschleuder", "small", HOLD_ITEM, AIMS, false, "FEUER"},
    {"Shock M4", HELD, "shock_m4_schwarz", "small", HOLD_ITEM, AIMS, false, "STRAHL", "BALL"},
    {"Shock M4 tan", HELD, "shock_m4_tan", "small", HOLD_ITEM, AIMS, false, "STRAHL", "BALL"},
    {"Sanitätsset", AT_ONCE, "sanitaetsset"},
    {"SlowerGun", HELD, "slowergun", "slower", HOLD_PISTOL, AIMS, false, "STRAHL"},
    {"PusherGun", HELD, "pushergun", "pusher", HOLD_RIFLE, AIMS, false, "STRAHL"},
    {"Tarnumhang", AT_ONCE, "tarnumhang_10"},
    {"Störer", HELD, "", "small", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
};
// clang-format on
constexpr int COUNT = sizeof TRAITS / sizeof *TRAITS;
static_assert(COUNT == static_cast<int>(ItemKind::LAST) + 1);

} // namespace

const ItemTraits& traits_of(ItemKind kind) { return kind == ItemKind::NONE ? NOTHING : TRAITS[static_cast<int>(kind)]; }

ItemKind item_kind(int number)
{
    return number >= 0 && number < COUNT ? static_cast<ItemKind>(number) : ItemKind::NONE;
}

int hold_for_item(ItemKind item, bool aims) { return aims ? aimed(traits_of(item).hold) : traits_of(item).hold; }
