#include "game/realm/gm_mode.h"

#include "base/letters.h"

int GmMode::level_of(std::string_view name)
{
    for (int level = GM; level > OFF; --level)
        if (lower_case(trimmed(name)) == NAMES[level])
            return level;
    return OFF;
}

int GmMode::required(std::string_view command)
{
    static constexpr struct {
        std::string_view command;
        int level;
    } COMMANDS[] = {
        {"info", OFF},
        {"god", TESTER},
        {"teleport", TESTER},
        {"skip_step", TESTER},
        {"clear_bans", TESTER},
        {"firework_reset", TESTER},
        {"antidrone_reset", TESTER},
        {"zorize_reset", TESTER},
        {"cloak_reset", TESTER},
        {"neues_leben", TESTER},
        {"test_gegner", GM},
        {"test_gegner_treffer", GM},
        {"dungeon_bogen", TESTER},
        {"test_heilen", GM},
        {"zu_npc", TESTER},
        {"test_boss_toeten", GM},
        {"test_boss_pistole", GM},
        {"test_bonus", GM},
        {"ctf_reset", TESTER},
        {"dungeon_gate", TESTER},
        {"dungeon_boss_reset", TESTER},
        {"give_item", GM},
        {"unbind_gear", GM},
        {"set_level", GM},
        {"quest_done", GM},
        {"quest_reset", GM},
        {"clear_enemies", GM},
        {"ghost_spawn", GM},
        {"ghost_remove", GM},
        {"ghost_clear", GM},
        {"ghost_mode", GM},
        {"ghost_mode_all", GM},
        {"ghost_list", GM},
        {"ghost_hats", GM},
    };
    for (const auto& row : COMMANDS)
        if (row.command == command)
            return row.level;
    return NOBODY;
}
