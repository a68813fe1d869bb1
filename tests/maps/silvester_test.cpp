#include "game/core/season_range.h"
#include "game/maps/seasonal/silvester_plan.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

TEST(SeasonRange, DaysAsPeopleWriteThem)
{
    const struct {
        const char *from, *to;
        Date date;
        bool is_active;
    } CASES[] = {
        {"", "", {2026, 6, 1}, true},
        {"29.12.", "01.01.", {2026, 12, 28}, false}, // over the new year
        {"29.12.", "01.01.", {2026, 12, 31}, true},
        {"29.12.", "01.01.", {2027, 1, 1}, true},
        {"29.12.", "01.01.", {2027, 1, 2}, false},
        {"", "28.12", {2026, 1, 1}, true},
        {"", "28.12", {2026, 12, 29}, false},
        {"bald", "", {2026, 7, 7}, true},
        {"1.12.", "5.13.", {2026, 12, 31}, true}, // no such month: until the end of the year
        {"24.12.", "24.12.", {2026, 12, 24}, true},
        {"24.12.", "24.12.", {2026, 12, 25}, false},
        {" Advent ", "06.01.", {2022, 11, 27}, true},
        {"advent", "06.01.", {2022, 11, 26}, false},
        {"advent", "06.01.", {2023, 12, 1}, true}, // the first Sunday is the third
        {"advent", "06.01.", {2023, 11, 30}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(SeasonRange::active(c.from, c.to, c.date), c.is_active) << c.from << " " << c.to << " " << c.date.day;
    EXPECT_EQ(SeasonRange::first_advent(2022), 1127); // Christmas is a Sunday
}

TEST(Silvester, HowMuchGoesUp)
{
    const struct {
        Moment moment;
        double a_minute;
    } CASES[] = {
        {{{2026, 12, 29}, 17, 59}, 6},
        {{{2026, 12, 31}, 7, 59}, 4},
        {{{2026, 12, 31}, 23, 49, 59}, 80},
        {{{2026, 12, 31}, 23, 59, 59}, 150},
        {{{2027, 1, 1}, 0, 10}, 1500},
        {{{2027, 1, 1}, 1, 0}, 780},
        {{{2027, 1, 1}, 2, 45}, 35},
        {{{2027, 1, 1}, 12, 0}, 4},
    };
    for (const auto& c : CASES)
        EXPECT_NEAR(SilvesterPlan::rate_per_minute(c.moment), c.a_minute, 0.01)
            << c.moment.hour << ":" << c.moment.minute;
}

TEST(Silvester, EverybodySeesTheSame)
{
    const std::vector<Vector2> places{{0, 0}, {100, 0}, {0, 100}};
    const Moment midnight{{2027, 1, 1}, 0, 10};
    double normal = 0, strong = 0;
    for (std::int64_t second = 1798762200; second < 1798762300; ++second) {
        const auto launches = SilvesterPlan::launches(second, midnight, 1, true, places);
        EXPECT_EQ(launches, SilvesterPlan::launches(second, midnight, 1, true, places));
        for (const SilvesterPlan::Launch& launch : launches) {
            EXPECT_GE(launch.time, static_cast<double>(second));
            EXPECT_LT(launch.time, static_cast<double>(second + 1));
        }
        normal += static_cast<double>(launches.size());
        const auto many = SilvesterPlan::launches(second, midnight, 2, false, places);
        EXPECT_LE(many.size(), 60u);
        strong += static_cast<double>(many.size());
        for (const SilvesterPlan::Launch& launch : many)
            EXPECT_NE(launch.kind, FireworkKind::FONTAENE) << "nobody lights fountains by day";
    }
    EXPECT_NEAR(normal / 100, 25, 2);
    EXPECT_NEAR(strong / 100, 49, 3);
    EXPECT_TRUE(SilvesterPlan::launches(1798762200, midnight, 1, true, {}).empty());
}

TEST(FireworkPiece, ItsSeedDecidesEveryShot)
{
    const auto shots = [](FireworkKind kind, std::uint32_t seed) { // when each goes off
        Tree tree;
        const Handle<FireworkPiece> piece = tree.root().add<FireworkPiece>(kind, seed, FireworkPiece::Look{});
        std::vector<double> times;
        for (int left = piece->shots_left(); piece && left > 0; tree.advance(1.0 / 60))
            if (piece->shots_left() < left) {
                left = piece->shots_left();
                times.push_back(tree.seconds());
            }
        return times;
    };
    for (std::uint32_t seed = 1; seed < 20; ++seed) {
        EXPECT_EQ(shots(FireworkKind::KETTE, seed), shots(FireworkKind::KETTE, seed));
        const std::vector<double> compound = shots(FireworkKind::VERBUND, seed);
        ASSERT_GE(compound.size(), 8u);
        ASSERT_LE(compound.size(), 16u);
        EXPECT_GT(compound[1] - compound[0], 0.15);
        EXPECT_LT(compound.back() - compound[compound.size() - 3], 0.3) << "the last ones come rapidly";
    }
}
