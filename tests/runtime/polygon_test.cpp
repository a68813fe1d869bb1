#include "math/noise.h"
#include "math/polygon.h"

#include <gtest/gtest.h>

#include <cmath>

static double area_of(const Outline& points, const std::vector<int>& corners)
{
    double sum = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3)
        sum += signed_area({points[corners[i]], points[corners[i + 1]], points[corners[i + 2]]});
    return sum;
}

TEST(Polygon, HullAndLeastRectangle)
{
    const Outline hull = convex_hull({{5, 3}, {10, 6}, {0, 0}, {10, 0}, {5, 0}, {0, 6}, {0, 0}});
    EXPECT_EQ(hull, (Outline{{0, 0}, {10, 0}, {10, 6}, {0, 6}}));
    TurnedRect rect;
    ASSERT_TRUE(least_rectangle(hull, rect));
    EXPECT_EQ(rect.axis, (Vector2{1, 0})); // of four equal ones the first
    EXPECT_EQ(rect.half, (Vector2{5, 3}));
    EXPECT_EQ(rect.centre, (Vector2{5, 3}));
    EXPECT_FALSE(least_rectangle({{0, 0}, {1, 1}, {2, 2}}, rect));
}

TEST(Polygon, Triangulation)
{
    const struct {
        const char* what;
        Outline outline;
        bool works;
    } CASES[] = {
        {"comb", {{0, 0}, {9, 0}, {9, 5}, {7, 5}, {7, 1}, {5, 1}, {5, 5}, {3, 5}, {3, 1}, {1, 1}, {1, 5}, {0, 5}},
            true},
        {"the same, other way round", {{0, 5}, {1, 5}, {1, 1}, {9, 1}, {9, 0}, {0, 0}}, true},
        {"corner on a straight edge", {{0, 0}, {5, 0}, {10, 0}, {10, 4}, {0, 4}}, true},
        {"crosses itself", {{0, 0}, {10, 10}, {10, 0}, {0, 12}}, false},
        {"no area", {{0, 0}, {5, 5}, {10, 10}}, false},
    };
    for (const auto& c : CASES) {
        std::vector<int> corners;
        EXPECT_EQ(triangulate(c.outline, corners), c.works) << c.what;
        if (c.works)
            EXPECT_NEAR(area_of(c.outline, corners), signed_area(c.outline), 1e-9) << c.what;
    }
}

TEST(Polygon, CuttingTellsHolesFromOutlines)
{
    const Outline big{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, small{{4, 4}, {6, 4}, {6, 6}, {4, 6}};
    double rest = 0;
    int holes = 0;
    for (const Piece& piece : cut_out({big}, {small})) {
        rest += std::fabs(signed_area(piece.outline)) * (piece.is_hole ? -1 : 1);
        holes += piece.is_hole;
    }
    EXPECT_EQ(holes, 1);
    EXPECT_NEAR(rest, 96, 1e-3);
    EXPECT_NEAR(std::fabs(signed_area(grown({small}, 0.5).at(0).outline)), 9, 1e-3);
}

TEST(Polygon, DelaunayCoversTheHullWithEmptyCircles)
{
    std::vector<Vector2> points;
    for (int i = 0; i < 300; ++i) // a grid, where four points share a circle, and some loose ones
        points.push_back(i < 200 ? Vector2{double(i % 20), double(i / 20)}
                                 : Vector2{std::fmod(i * 7.31, 19), std::fmod(i * 3.17, 9)});
    const std::vector<int> corners = delaunay(points);
    EXPECT_NEAR(area_of(points, corners), 19 * 9, 1e-6);
    EXPECT_TRUE(delaunay({{0, 0}, {1, 1}, {2, 2}}).empty());
}

TEST(Noise, SmoothAndBounded)
{
    const Noise noise(7, 0.25, 3);
    double low = 0, high = 0, steepest = 0;
    for (int i = 0; i < 20000; ++i) {
        const double x = i * 0.173, y = i * 0.071, value = noise.at(x, y);
        low = std::min(low, value), high = std::max(high, value);
        steepest = std::max(steepest, std::fabs(noise.at(x + 0.001, y) - value));
    }
    EXPECT_LT(low, -0.5);
    EXPECT_GT(high, 0.5);
    EXPECT_LT(steepest, 0.01);
}
