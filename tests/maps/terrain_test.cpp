#include "game/maps/town/terrain.h"

#include "base/value.h"

#include <gtest/gtest.h>

static Record hill(const Array& outline, const Array& points)
{
    return {{"type", "hill"}, {"x", 0}, {"z", 0}, {"pts", outline}, {"hpts", points}};
}

TEST(Terrain, HillsRiseFromTheirOutline)
{
    Terrain land;
    EXPECT_EQ(land.height_at({5, 5}), 0);
    const Array square = {0, 0, 10, 0, 10, 10, 0, 10};
    land.set_objects({hill(square, {5, 5, 2}), hill(square, {5, 5, 1})});
    EXPECT_NEAR(land.height_at({5, 5}), 3, 0.01) << "overlapping hills add up";
    EXPECT_NEAR(land.height_at({0.01, 5}), 0, 0.01);
    EXPECT_EQ(land.height_at({11, 5}), 0);
    EXPECT_GT(land.normal_at({2, 5}).y, 0.5f);
    EXPECT_LT(land.normal_at({2, 5}).x, 0) << "the slope looks away from the top";
}

TEST(Terrain, RidgesKeepTheirHeight)
{
    Terrain land;
    Record object = hill({0, 0, 40, 0, 40, 20, 0, 20}, {});
    object.set("hlines", Array{Record{{"pts", Array{10, 10, 3, 30, 10, 5}}, {"breite", 6}}});
    land.set_objects({object});
    EXPECT_NEAR(land.height_at({10, 10}), 3, 0.01);
    EXPECT_NEAR(land.height_at({20, 10}), 4, 0.05);
    EXPECT_LT(land.height_at({20, 14}), 2.5);
    EXPECT_NEAR(land.height_at({20, 18}), 0, 0.3);
}
