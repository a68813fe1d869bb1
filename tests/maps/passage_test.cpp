#include "game/maps/city/passage.h"

#include "math/scalar.h"
#include "models/shapes.h"

#include <cmath>
#include <gtest/gtest.h>

// Square metres of upright faces.
static double wall_area(const Surface& house)
{
    double area = 0;
    for (std::size_t i = 0; i + 2 < house.indices.size(); i += 3) {
        const Vector3 a = house.places[house.indices[i]], b = house.places[house.indices[i + 1]],
                      c = house.places[house.indices[i + 2]], normal = cross(c - a, b - a);
        if (std::abs(normal.y) < 0.01f)
            area += normal.length() / 2;
    }
    return area;
}

// Through a house of 10 by 20 metres, 6 high.
TEST(Passage, OpensWhatItsMiddleMeets)
{
    const Surface house = make_slab({{-5, -10}, {5, -10}, {5, 10}, {-5, 10}}, 0, 6);
    const double oblique = 3 / std::cos(radians(30));
    const struct {
        const char* what;
        Passage passage;
        double gone;
    } rows[] = {
        {"straight through", {.centre = {0, 0}, .axis = {1, 0}, .width = 4, .height = 3}, 2 * 4 * 3},
        {"askew: longer along the wall",
            {.centre = {0, 0}, .axis = {std::cos(radians(30)), std::sin(radians(30))}, .width = 3, .height = 3},
            2 * oblique * 3},
        {"only as far as it reaches", {.centre = {5, 0}, .axis = {1, 0}, .width = 4, .height = 3, .length = 10}, 4 * 3},
        {"beside the house", {.centre = {0, 40}, .axis = {1, 0}, .width = 4, .height = 3}, 0},
        {"walls along it stay", {.centre = {0, 0}, .axis = {0, 1}, .width = 12, .height = 3}, 2 * 10 * 3},
        {"unless it takes them, too",
            {.centre = {0, 0}, .axis = {0, 1}, .width = 12, .height = 3, .cuts_parallel = true}, 2 * 30 * 3},
    };
    for (const auto& row : rows) {
        Surface cut = house;
        EXPECT_EQ(row.passage.cut(cut, 0), row.gone > 0) << row.what;
        EXPECT_NEAR(wall_area(house) - wall_area(cut), row.gone, 0.01) << row.what;
        for (std::size_t i = 0; i + 2 < cut.indices.size(); i += 3) {
            const std::uint32_t* of = &cut.indices[i];
            const Vector3 faces = face_normal(cut.places[of[0]], cut.places[of[1]], cut.places[of[2]]);
            EXPECT_GT(dot(faces, cut.normals[of[0]]), 0.9f) << row.what << ": turned inside out";
        }
    }
}
