#include "game/core/item_kinds.h"

namespace {

struct Row {
    const char* label;
    ItemUse use = ItemUse::HELD;
};

// By number.
constexpr Row ROWS[] = {
    {"Gewehr"},
    {"Granate"},
    {"Laser"},
    {"Lampe"},
    {"Drohne"},
    {"Mine"},
    {"Rauch"},
    {"Verband", ItemUse::AT_ONCE},
    {"Quest", ItemUse::NEVER},
    {"Socken"},
    {"Knicklicht"},
    {"Pistole"},
    {"Energieriegel", ItemUse::AT_ONCE},
    {"Heiligenschein", ItemUse::AT_ONCE},
    {"Feuerwerk"},
    {"Anti-Drohne"},
    {"Notizzettel", ItemUse::AT_ONCE},
    {"Steinschleuder"},
    {"Shock M4"},
    {"Shock M4 tan"},
    {"Sanitätsset", ItemUse::AT_ONCE},
    {"SlowerGun"},
    {"PusherGun"},
    {"Tarnumhang", ItemUse::AT_ONCE},
    {"Störer"},
};
constexpr int COUNT = sizeof ROWS / sizeof *ROWS;
static_assert(COUNT == static_cast<int>(ItemKind::LAST) + 1);

} // namespace

const char* item_label(ItemKind kind) { return kind == ItemKind::NONE ? "" : ROWS[static_cast<int>(kind)].label; }

ItemUse item_use(ItemKind kind) { return kind == ItemKind::NONE ? ItemUse::NEVER : ROWS[static_cast<int>(kind)].use; }

ItemKind item_kind(int number)
{
    return number >= 0 && number < COUNT ? static_cast<ItemKind>(number) : ItemKind::NONE;
}
