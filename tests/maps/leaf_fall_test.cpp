#include "base/calendar.h"
#include "game/maps/town/leaf_fall.h"

#include <gtest/gtest.h>

TEST(LeafFall, PlantsKnowTheirMonths)
{
    const struct {
        Date date;
        bool is_winter, is_in_bloom, has_crocuses;
    } CASES[] = {{{2026, 11, 9}, false, false, false}, {{2026, 11, 10}, true, false, false},
        {{2026, 12, 31}, true, false, false}, {{2027, 1, 1}, true, false, false}, {{2028, 2, 29}, true, false, true},
        {{2027, 4, 4}, true, false, true}, {{2027, 4, 5}, false, true, true}, {{2027, 6, 4}, false, true, false},
        {{2027, 7, 1}, false, false, false}};
    for (const auto& row : CASES) {
        const double noon = double(day_number(row.date)) * 86400 + 43200;
        EXPECT_EQ(LeafFall::is_winter(noon), row.is_winter) << row.date.month << "/" << row.date.day;
        EXPECT_EQ(LeafFall::is_in_bloom(noon), row.is_in_bloom) << row.date.month << "/" << row.date.day;
        EXPECT_EQ(LeafFall::has_crocuses(noon), row.has_crocuses) << row.date.month << "/" << row.date.day;
    }
}

TEST(LeafFall, LeavesLieOnLawnsInAutumn)
{
    const auto fallen = [](Date date) { return LeafFall::fallen(double(day_number(date)) * 86400); };
    EXPECT_EQ(fallen({2027, 7, 1}), 0);
    EXPECT_EQ(fallen({2027, 4, 20}), 0);
    EXPECT_LT(fallen({2027, 9, 20}), fallen({2027, 10, 10}));
    EXPECT_EQ(fallen({2027, 11, 9}), 1);
}
