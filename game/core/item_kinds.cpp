#include "game/core/item_kinds.h"

namespace {

constexpr bool AIMS = true, COUNTED = true;
constexpr ItemUse HELD = ItemUse::HELD, PLACED = ItemUse::PLACED, AT_ONCE = ItemUse::AT_ONCE,
                  USED_UP = ItemUse::USED_UP;

constexpr ItemTraits NOTHING{"", "", "", ItemUse::NEVER, "", "", HOLD_NONE};

// By number.
// clang-format off
constexpr ItemTraits TRAITS[] = {
    {"Gewehr", "gewehr", "Waffe", HELD, "waffe", "rifle", HOLD_RIFLE, AIMS, false, "FEUER", "ZOOM"},
    {"Granate", "granate", "Wurfgegenstand", HELD, "granate", "ball", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
    {"Laser", "laser", "Werkzeug", HELD, "laser", "lamp", HOLD_TOOL, false, false, "LASER"},
    {"Lampe", "lampe", "Werkzeug", HELD, "lampe", "lamp", HOLD_TOOL, false, false, "LICHT", "STUFE"},
    {"Drohne", "drohne", "Gerät", HELD, "drohne", "device", HOLD_DEVICE},
    {"Mine", "mine", "Falle", HELD, "mine", "small", HOLD_ITEM, false, COUNTED, "LEGEN", "AUF-\nHEBEN"},
    {"Rauch", "rauch", "Wurfgegenstand", HELD, "rauch", "ball", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
    {"Verband", "verband", "Verbrauchsgegenstand", USED_UP, "verband", "small", HOLD_ITEM, false, COUNTED},
    {"Quest", "quest", "Quest-Gegenstand", ItemUse::NEVER, "", "", HOLD_ITEM, false, COUNTED},
    {"Socken", "socken", "Wurfgegenstand", HELD, "socken", "small", HOLD_ITEM, AIMS, false, "WERFEN"},
    {"Knicklicht", "knicklicht", "Ausrüstung", HELD, "knicklicht", "small", HOLD_ITEM, AIMS, false, "WERFEN", "KNICKEN"},
    {"Pistole", "pistole", "Waffe", HELD, "pistole", "pistol", HOLD_PISTOL, AIMS, false, "FEUER"},
    {"Energieriegel", "energieriegel", "Verbrauchsgegenstand", USED_UP, "energieriegel", "small", HOLD_ITEM, false, COUNTED},
    {"Heiligenschein", "heiligenschein", "Verbrauchsgegenstand", USED_UP, "heiligenschein"},
    {"Feuerwerk", "feuerwerk", "Verbrauchsgegenstand", PLACED, "feuerwerksdose", "small", HOLD_ITEM, false, COUNTED, "ZÜNDEN"},
    {"Anti-Drohne", "antidrohne", "Gerät", HELD, "antidrohne", "antidrone", HOLD_RIFLE, false, false, "START", "ZIELEN"},
    {"Notizzettel", "zettel", "Quest-Gegenstand", AT_ONCE, "notizzettel"},
    {"Steinschleuder", "steinschleuder", "Waffe", HELD, "steinschleuder", "small", HOLD_ITEM, AIMS, false, "FEUER"},
    {"Shock M4", "shock_schwarz", "Waffe", HELD, "shock_m4_schwarz", "small", HOLD_ITEM, AIMS, false, "STRAHL", "BALL"},
    {"Shock M4 tan", "shock_tan", "Waffe", HELD, "shock_m4_tan", "small", HOLD_ITEM, AIMS, false, "STRAHL", "BALL"},
    {"Sanitätsset", "sanitaet", "Gerät", AT_ONCE, "sanitaetsset"},
    {"SlowerGun", "slowergun", "Waffe", HELD, "slowergun", "slower", HOLD_PISTOL, AIMS, false, "STRAHL"},
    {"PusherGun", "pushergun", "Waffe", HELD, "pushergun", "pusher", HOLD_RIFLE, AIMS, false, "STRAHL"},
    {"Tarnumhang", "tarnung", "Gerät", AT_ONCE, "tarnumhang_10"},
    {"Störer", "stoergranate", "Wurfgegenstand", HELD, "", "small", HOLD_ITEM, AIMS, COUNTED, "WERFEN"},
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
