#include "game/maps/town/sward.h"

#include "base/value.h"
#include "game/maps/town/grass_mask.h"
#include "play/match.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(Sward, LeavesPathsFreeAndIsLongBesideWalls)
{
    Match match;
    const std::vector<Record> objects{{{"type", "surface"}, {"x", 6}, {"z", -9}, {"x2", 6}, {"z2", 25}, {"width", 1}},
        {{"type", "wall"}, {"x", 10}, {"z", 2}, {"x2", 10}, {"z2", 14}}};
    const GrassMask mask(Record{{"x0", -2}, {"z0", -2}, {"w", 20}, {"h", 20}, {"rle", Array{2, 400}}}, objects);
    const Sward sward(match.world(), mask, objects);
    Sward::Copies lawn, single, at_feet;
    sward.grow(2, 6, lawn, single);
    EXPECT_EQ(lawn.size(), 1u) << "nothing cuts into it";
    EXPECT_TRUE(single.empty());
    lawn.clear();
    for (int z = 0; z < 16; z += 2)
        sward.grow(5, z, lawn, single);
    EXPECT_TRUE(lawn.empty());
    EXPECT_FALSE(single.empty());
    for (const auto& tuft : single)
        EXPECT_GT(std::abs(tuft.place.place().x - 6), 0.6f) << "on the path";

    sward.grow_at_feet({0, 0, 16, 16}, at_feet);
    int sides[2] = {};
    for (const auto& tuft : at_feet)
        ++sides[tuft.place.place().x > 10];
    EXPECT_GT(sides[0], 20);
    EXPECT_EQ(sides[0], sides[1]);
}
