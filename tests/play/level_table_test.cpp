#include "game/play/realm/level_table.h"

#include <gtest/gtest.h>

TEST(LevelTable, RisesByWhatLevelsCost)
{
    LevelTable table;
    const struct {
        int level, xp, amount, new_level, new_xp;
    } CASES[]
        = {{1, 100, 10, 2, 5}, {1, 0, 400, 3, 75}, {59, 23'000, 1'000, 60, 0}, {60, 0, 500, 60, 0}, {5, 3, 0, 5, 3}};
    for (const auto& c : CASES) {
        LevelTable::Standing now = table.after(c.level, c.xp, c.amount);
        EXPECT_EQ(now.level, c.new_level);
        EXPECT_EQ(now.xp, c.new_xp);
        EXPECT_EQ(now.gained, c.new_level - c.level);
    }
    EXPECT_EQ(table.kill_value("blue_enemy", true), 25);
    EXPECT_EQ(table.kill_value("gibt es nicht", false), 10);
}
