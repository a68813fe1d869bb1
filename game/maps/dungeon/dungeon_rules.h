#pragma once

#include <string_view>

// How strong the dungeon's enemies are, and what a run earns.
class DungeonRules {
public:
    static constexpr int BOSS_HP_PER_PLAYER = 270, GROUP_SIZE = 5;
    static constexpr double BONUS_XP_SHARE = 0.5; // of the experience to the next level, for each weekly reward
    static constexpr int BONUS_PER_WEEK = 2;
    static constexpr int BONUS_MAX_LEVEL = 0; // 0 is without limit

    static int role_hp(std::string_view role, bool has_shock_rifle, bool is_thrower);
    static int boss_hp(int players);
    static int enemy_damage(double amount);   // what a hit takes from the end boss
    static int enemy_hp(int players);         // of a group's single strong enemy
    static int week_number(double unix_time); // changes on Thursdays, 00:00 UTC
};
