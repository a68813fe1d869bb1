#include "base/value.h"
#include "game/maps/town/grass_mask.h"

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
    // Thirty metres by four, from -5, -2 on: park, but the first row is a meadow.
    const GrassMask mask(Record{{"x0", -5}, {"z0", -2}, {"w", 30}, {"h", 4}, {"rle", Array{1, 30, 2, 90, 3, 50, 7}}},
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
             {15.5, 0.5, GrassMask::PARK}, {20.5, 1, GrassMask::MEADOW}, {22.5, 1, GrassMask::NONE}})
        EXPECT_EQ(mask.at({row.x, row.z}), row.kind) << row.x << ", " << row.z;
}
