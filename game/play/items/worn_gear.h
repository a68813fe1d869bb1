#pragma once

#include "base/value.h"

// The places where a character wears items, and what worn items do for it.

struct GearSlot {
    const char* key;
    const char* label;
};
inline constexpr GearSlot GEAR_SLOTS[] = {
    {"kopf", "Kopf (Helm)"},
    {"brille", "Gesicht (Brille, Aufsatz)"},
    {"hals", "Hals"},
    {"umhang", "Umhang"},
    {"brust", "Brust 1"},
    {"brust_2", "Brust 2"},
    {"brust_3", "Brust 3"},
    {"brust_4", "Brust 4"},
    {"haende", "Hände"},
    {"hose", "Hose"},
    {"stiefel", "Stiefel"},
    {"finger_1", "Finger 1"},
    {"finger_2", "Finger 2"},
};
bool is_gear_slot(std::string_view key);

// An item names one of these places; some hold several pieces.
struct GearPlace {
    const char* key;
    const char* label;
    std::vector<std::string> slots; // in the order in which they are filled
};
const std::vector<GearPlace>& gear_places();
const GearPlace* gear_place(std::string_view key); // nothing: not wearable

enum class BonusStat { FIRE_RATE, RELOADING, HEALTH, SPEED, STAMINA, HEALING, REGENERATION, LAST = REGENERATION };
inline constexpr int BONUS_STATS = static_cast<int>(BonusStat::LAST) + 1;

struct BonusStatInfo {
    const char* key;
    const char* label;
    double cap; // unless "boni.cfg" says otherwise; 0: none
};
const BonusStatInfo& bonus_stat_info(BonusStat stat);

struct GearBonus {
    double percent = 0;
    double flat = 0;
    bool operator==(const GearBonus&) const = default;
};

// What one item gives, or all that is worn together.
class GearBonuses {
public:
    GearBonus& operator[](BonusStat stat) { return _of[static_cast<int>(stat)]; }
    const GearBonus& operator[](BonusStat stat) const { return _of[static_cast<int>(stat)]; }
    bool operator==(const GearBonuses&) const = default;

    // "schussrate:+10%, hp:+20, regeneration:1.5". Parts that make no sense are skipped.
    static GearBonuses parse(std::string_view text);

private:
    GearBonus _of[BONUS_STATS];
};

// Where worn effects hold.
struct GearContext {
    const char* key;
    const char* label;
};
inline constexpr GearContext GEAR_CONTEXTS[] = {
    {"openworld", "Open World"},
    {"dungeon", "Dungeon"},
    {"battleground", "Battleground"},
    {"zeitreise", "Zeitreise 1862"},
};
std::string gear_context(std::string_view map, bool is_battleground); // empty where no gear works
