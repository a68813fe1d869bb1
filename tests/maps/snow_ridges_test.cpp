#include "game/maps/town/snow_ridges.h"

#include <gtest/gtest.h>

TEST(SnowRidges, AreRoofsThatFollowTheWholeKerb)
{
    struct Case {
        float length;
        std::size_t triangles;
    };
    for (const Case& c : {Case{10, 56}, {1, 8}, {1.5f, 8}, {0.2f, 8}}) {
        const Surface strip = SnowRidges::strip(c.length);
        EXPECT_EQ(strip.indices.size() / 3, c.triangles) << c.length;
        const Box3 box = strip.bounds();
        EXPECT_NEAR(box.size().x, c.length, 1e-5);
        EXPECT_NEAR(box.size().y, 0.2, 1e-5);
        EXPECT_NEAR(box.size().z, 1, 1e-5);
        for (std::size_t i = 0; i + 2 < strip.indices.size(); i += 3) {
            const Vector3 a = strip.places[strip.indices[i]], b = strip.places[strip.indices[i + 1]],
                          d = strip.places[strip.indices[i + 2]];
            const Vector3 front = cross(d - a, b - a); // corners run clockwise seen from the front
            EXPECT_GT(front.y, 0);
            EXPECT_GT(dot(front, strip.normals[strip.indices[i]]), 0);
        }
    }
}
