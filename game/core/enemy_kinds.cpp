#include "game/core/enemy_kinds.h"

std::span<const EnemyKind> enemy_kinds()
{
    static const EnemyKind KINDS[] = {
        {"enemy", "enemy", 1.5f, 1, 2.8, 5, 10, {0.48, 0.12, 0.08}, {1, 0.17, 0.05}, {}, true},
        {"blue_enemy", "enemy", 1.7f, 1.1f, 3.4, 14, 50, {0.1, 0.16, 0.32}, {0.25, 0.75, 1}, {22, 1.2, 40}},
        {"brown_enemy", "brown_enemy", 1.25f, 1.35f, 5.2, 12, 30, {0.3, 0.18, 0.08}, {1, 0.6, 0.15}, {}, false, true},
        {"security_guard", "security", 1.1f, 1, 6.4, 12, 0, {0.07, 0.1, 0.26}, {0.95, 0.97, 1}, {}, true, true, true},
        {"yellow_enemy", "yellow_enemy", 1.3f, 0.9f, 3.9, 6, 20, {0.62, 0.46, 0.05}, {1, 0.9, 0.3}, {}, true, true},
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
