#include "game/core/enemy_kinds.h"

std::span<const EnemyKind> enemy_kinds()
{
    static const EnemyKind KINDS[] = {
        {.kind = "enemy",
            .size = 1.5f,
            .speed = 2.8,
            .damage = 5,
            .experience = 10,
            .body = {0.48, 0.12, 0.08},
            .visor = {1, 0.17, 0.05},
            .comes_when_called = true},
        {.kind = "blue_enemy",
            .size = 1.7f,
            .girth = 1.1f,
            .speed = 3.4,
            .damage = 14,
            .experience = 50,
            .body = {0.1, 0.16, 0.32},
            .visor = {0.25, 0.75, 1},
            .sprint = {.speed = 22, .seconds = 1.2, .pause = 40}},
        {.kind = "brown_enemy",
            .sounds = "brown_enemy",
            .size = 1.25f,
            .girth = 1.35f,
            .speed = 5.2,
            .damage = 12,
            .experience = 30,
            .body = {0.3, 0.18, 0.08},
            .visor = {1, 0.6, 0.15},
            .is_left_alone = true},
        {.kind = "security_guard",
            .sounds = "security",
            .size = 1.1f,
            .speed = 6.4,
            .damage = 12,
            .body = {0.07, 0.1, 0.26},
            .visor = {0.95, 0.97, 1},
            .comes_when_called = true,
            .is_left_alone = true,
            .is_guard = true},
        {.kind = "yellow_enemy",
            .sounds = "yellow_enemy",
            .size = 1.3f,
            .girth = 0.9f,
            .speed = 3.9,
            .damage = 6,
            .experience = 20,
            .body = {0.62, 0.46, 0.05},
            .visor = {1, 0.9, 0.3},
            .comes_when_called = true,
            .is_left_alone = true},
    };
    return KINDS;
}

const EnemyKind& enemy_kind(std::string_view kind)
{
    for (const EnemyKind& row : enemy_kinds())
        if (kind == row.kind)
            return row;
    return enemy_kinds().front();
}
