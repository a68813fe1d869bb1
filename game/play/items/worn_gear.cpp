#include "game/play/items/worn_gear.h"

#include "base/letters.h"
#include "game/core/map_profile.h"

#include <charconv>

bool is_gear_slot(std::string_view key)
{
    for (const GearSlot& slot : GEAR_SLOTS)
        if (slot.key == key)
            return true;
    return false;
}

const std::vector<GearPlace>& gear_places()
{
    static const std::vector<GearPlace> PLACES = {
        {"kopf", "Kopf (Helm)", {"kopf"}},
        {"brille", "Gesicht (Brille, Aufsatz)", {"brille"}},
        {"hals", "Hals", {"hals"}},
        {"umhang", "Umhang", {"umhang"}},
        {"brust", "Brust", {"brust", "brust_2", "brust_3", "brust_4"}},
        {"haende", "Hände", {"haende"}},
        {"hose", "Hose", {"hose"}},
        {"stiefel", "Stiefel", {"stiefel"}},
        {"finger", "Finger (2 Plätze)", {"finger_1", "finger_2"}},
    };
    return PLACES;
}

const GearPlace* gear_place(std::string_view key)
{
    for (const GearPlace& place : gear_places())
        if (place.key == key)
            return &place;
    return nullptr;
}

const BonusStatInfo& bonus_stat_info(BonusStat stat)
{
    static constexpr BonusStatInfo STATS[BONUS_STATS] = {
        {"schussrate", "Schussrate", 50},
        {"nachladen", "Nachladegeschwindigkeit", 50},
        {"hp", "Leben", 50},
        {"tempo", "Lauftempo", 50},
        {"ausdauer", "Ausdauer", 50},
        {"heilung", "Heilung", 50},
        {"regeneration", "Regeneration (HP pro Sekunde)", 10},
    };
    return STATS[static_cast<int>(stat)];
}

GearBonuses GearBonuses::parse(std::string_view text)
{
    GearBonuses bonuses;
    for (const std::string& part : split_list(text)) {
        std::vector<std::string> fields = split(part, ':');
        std::string name = lower_case(trimmed(fields[0]));
        std::string value = fields.size() > 1 ? replaced(replaced(fields[1], "+", ""), " ", "") : "";
        if (value.empty())
            continue;
        double number = 0;
        std::from_chars(value.data(), value.data() + value.size(), number);
        for (int i = 0; i < BONUS_STATS; ++i) {
            auto stat = static_cast<BonusStat>(i);
            if (name != bonus_stat_info(stat).key)
                continue;
            bool is_flat = stat == BonusStat::REGENERATION || (stat == BonusStat::HEALTH && !value.ends_with('%'));
            (is_flat ? bonuses[stat].flat : bonuses[stat].percent) += __builtin_isfinite(number) ? number : 0;
        }
    }
    return bonuses;
}

std::string gear_context(std::string_view map, bool is_battleground)
{
    return is_battleground ? "battleground" : MapProfile::gear_context(map);
}
