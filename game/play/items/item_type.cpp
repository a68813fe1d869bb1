#include "game/play/items/item_type.h"

#include "base/letters.h"

static bool names_map(std::string_view list, std::string_view map)
{
    for (const std::string& entry : split_list(list))
        if (same_ignoring_case(entry, map))
            return true;
    return false;
}

bool ItemType::is_used_in_bag() const
{
    const ItemTraits& traits = traits_of(kind);
    return traits.is_used_at_once() || traits.use == ItemUse::PLACED || gear_place(place);
}

std::vector<std::string> ItemType::gear_slots() const
{
    const GearPlace* found = gear_place(place);
    return found ? found->slots : std::vector<std::string>();
}

bool ItemType::works_on_map(std::string_view map) const { return names_map(worlds, map); }
bool ItemType::allowed_in_dungeon(std::string_view map) const
{
    return names_map(dungeons.empty() ? "Dungeon" : dungeons, map);
}
