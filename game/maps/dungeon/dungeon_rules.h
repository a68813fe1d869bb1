#pragma once

#include <string_view>

// How strong the dungeon's enemies are.
class DungeonRules {
public:
    static constexpr int BOSS_HP_PER_PLAYER = 270, GROUP_SIZE = 5;

    static int role_hp(std::string_view role, bool has_shock_rifle, bool is_thrower);
    static int boss_hp(int players);
    static int enemy_damage(double amount); // what a hit takes from the end boss
    static int enemy_hp(int players);       // of a group's single strong enemy
};
