#include "game/people/npc/glitter_fields.h"

#include <gtest/gtest.h>

TEST(GlitterFields, AreNeitherEmptyNorEndless)
{
    const struct {
        double radius, density;
        int sparkles;
    } CASES[] = {{1, 8, 10}, {5, 8, 63}, {5, 2, 16}, {20, 8, 600}, {0, 8, 10}};
    for (const auto& c : CASES)
        EXPECT_EQ(GlitterFields::sparkles_of({{"radius", c.radius}, {"dichte", c.density}}), c.sparkles) << c.radius;
}
