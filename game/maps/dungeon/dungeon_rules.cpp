#include "game/maps/dungeon/dungeon_rules.h"

#include "math/scalar.h"

#include <algorithm>

constexpr int HP_LIGHT = 50, HP_NORMAL = 100, HP_HEAVY = 150;
constexpr double ENEMY_DAMAGE_UNIT = 20;
constexpr int SOLO_HP = 1, GROUP_HP = 10;

int DungeonRules::role_hp(std::string_view role, bool has_shock_rifle, bool is_thrower)
{
    return has_shock_rifle ? HP_HEAVY : is_thrower || role == "sanitaeter" ? HP_LIGHT : HP_NORMAL;
}

int DungeonRules::boss_hp(int players) { return BOSS_HP_PER_PLAYER * std::clamp(players, 1, GROUP_SIZE); }

int DungeonRules::enemy_damage(double amount)
{
    return std::max(static_cast<int>(nearest(amount / ENEMY_DAMAGE_UNIT)), 1);
}

int DungeonRules::enemy_hp(int players)
{
    double share = (std::clamp(players, 1, GROUP_SIZE) - 1) / static_cast<double>(GROUP_SIZE - 1);
    return static_cast<int>(nearest(SOLO_HP + (GROUP_HP - SOLO_HP) * share));
}
