#include "base/value.h"
#include "game/maps/town/grass_mask.h"

#include <cmath>
#include <gtest/gtest.h>

static Record object(const char* type, double x, double z, const Record& more = {})
{
    Record made{{"type", type}, {"x", x}, {"z", z}};
    for (auto [key, value] : more)
        made.set(key, value);
    return made;
}

TEST(GrassMask, GrowsWhereNothingLies)
{
    const Array square{20, 0, 24, 0, 24, 4, 20, 4};
    // Thirty metres by four, from -5, -2 on: park, but the first row is a meadow. From 14 on the park has gaps.
    Array full;
    for (int row = 0; row < 4; ++row)
        for (int value : {1, 19, 0, 11})
            full.append(value);
    const GrassMask mask(
        Record{{"x0", -5}, {"z0", -2}, {"w", 30}, {"h", 4}, {"rle", Array{1, 30, 2, 90, 3, 50, 7}}, {"rle_full", full}},
        {object("surface", 0, -10, {{"x2", 0}, {"z2", 10}, {"width", 2}}), object("bench", 10.5, 0.5),
            object("model", 15.5, 0.5, {{"model", "Baum/Tree-01-1.glb"}, {"size", 9}}),
            object("grass_area", 20, 0, {{"pts", square}, {"art", "wiese"}}),
            object("grass_block", 20, 0, {{"pts", Array{22, 0, 24, 0, 24, 4, 22, 4}}})});
    struct Case {
        double x, z;
        GrassMask::Kind kind;
    };
    for (const Case& row : std::initializer_list<Case>{{-4.5, -1.5, GrassMask::MEADOW}, {-4.5, -0.5, GrassMask::PARK},
             {-5.1, 0, GrassMask::NONE}, {0, 2.5, GrassMask::NONE}, {1.05, 0.5, GrassMask::NONE},
             {1.2, 0.5, GrassMask::PARK}, {10.9, 0.9, GrassMask::NONE}, {12.5, 0.5, GrassMask::PARK},
             {15.5, 0.5, GrassMask::PARK}, {20.5, 1, GrassMask::MEADOW}, {22.5, 1, GrassMask::NONE},
             {19.5, 1, GrassMask::NONE}, {18.4, 1, GrassMask::NONE}, {17.4, 1, GrassMask::PARK}})
        EXPECT_EQ(mask.at({row.x, row.z}), row.kind) << row.x << ", " << row.z;
    EXPECT_TRUE(mask.is_earth(10, 0)) << "below the bench";
}

TEST(GrassMask, DrawnAreaOnlyClosesGapsInFullGrass)
{
    // Park, bare from 10 on; without marks of their own, all squares with grass count as full.
    const GrassMask mask(Record{{"x0", 0}, {"z0", 0}, {"w", 20}, {"h", 1}, {"rle", Array{2, 10, 0, 10}}},
        {object("grass_area", 8, -5, {{"pts", Array{8, -5, 13, -5, 13, 5, 8, 5}}, {"art", "wiese"}})});
    EXPECT_EQ(mask.on_metre(7, 0), GrassMask::PARK);
    EXPECT_EQ(mask.on_metre(9, 0), GrassMask::PARK);
    EXPECT_EQ(mask.on_metre(11, 0), GrassMask::MEADOW);
    EXPECT_EQ(mask.on_metre(14, 0), GrassMask::NONE);
}

TEST(GrassMask, EarthEndsWhereTheDrawnAreaEnds)
{
    const GrassMask mask(Record{{"x0", 0}, {"z0", 0}, {"w", 9}, {"h", 9}, {"rle", Array{0, 81}}},
        {object("grass_area", 2, 2, {{"pts", Array{2.25, 2, 6, 2, 6, 6, 2.25, 6}}})});
    const std::vector<Piece> earth = mask.cut(2, 3);
    ASSERT_EQ(earth.size(), 1u);
    EXPECT_NEAR(std::fabs(signed_area(earth[0].outline)), 0.75, 1e-3);
    EXPECT_TRUE(mask.cut(4, 4).empty()) << "within the area squares stay whole";
}
