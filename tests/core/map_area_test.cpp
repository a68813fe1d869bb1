#include "game/core/map_area.h"

#include "files/json.h"

#include <gtest/gtest.h>

TEST(MapArea, WhatLiesInside)
{
    const struct {
        const char* area;
        Vector3 point;
        bool is_inside;
    } CASES[] = {
        {R"({"x": 10, "z": 20})", {15, 0, 25}, true}, // 10 by 10 when it says nothing, with its borders
        {R"({"x": 10, "z": 20})", {15.1f, 0, 20}, false}, {R"({"x": 10, "z": 20})", {10, 100, 20}, true},
        {R"({"x": 10, "z": 20})", {10, 101, 20}, false}, {R"({"x": 10, "z": 20, "hoehe_von": 3})", {10, 2, 20}, false},
        {R"({"x": 0, "z": 0, "breite": 20, "tiefe": 2, "rot": 90})", {0, 0, 9}, true},
        {R"({"x": 0, "z": 0, "breite": 20, "tiefe": 2, "rot": 90})", {9, 0, 0}, false},
        {R"({"x": 0, "z": 0, "breite": 20, "tiefe": 2, "rot": 45})", {6, 0, 6}, true}, // clockwise from above
        {R"({"x": 0, "z": 0, "breite": 20, "tiefe": 2, "rot": 45})", {6, 0, -6}, false},
        {R"({"x": 0, "z": 0, "form": "kreis"})", {3, 0, 4}, true},
        {R"({"x": 0, "z": 0, "form": "kreis"})", {4, 0, 4}, false},
        {R"({"x": 0, "z": 0, "form": "vieleck", "pts": [20, 20, 30, 20, 30, 30, 7]})", {28, 0, 22}, true},
        {R"({"x": 0, "z": 0, "form": "vieleck", "pts": [20, 20, 30, 20, 30, 30, 7]})", {0, 0, 0}, false},
        {R"({"x": 0, "z": 0, "form": "vieleck", "pts": [20, 20, 30, 20]})", {1, 0, 1}, true}, // no polygon after all
    };
    for (const auto& c : CASES)
        EXPECT_EQ(MapArea(parse_json(c.area).record()).contains(c.point), c.is_inside) << c.area << " " << c.point.x;
}

TEST(MapArea, TheWayOut)
{
    const struct {
        const char* area;
        Vector3 from, way;
    } CASES[] = {
        {R"({"breite": 10, "tiefe": 10})", {4, 0, 1}, {1, 0, 0}},
        {R"({"breite": 10, "tiefe": 10})", {1, 0, -4}, {0, 0, -1}},
        {R"({"breite": 10, "tiefe": 10, "rot": 90})", {4, 0, 1}, {1, 0, 0}},
        {R"({"form": "kreis"})", {0, 0, 2}, {0, 0, 1}},
        {R"({"form": "kreis"})", {0, 0, 0}, {0, 0, 0}},
        {R"({"form": "vieleck", "pts": [0, 0, 10, 0, 10, 10, 0, 10]})", {9, 0, 5}, {1, 0, 0}},
        {R"({"form": "vieleck", "pts": [0, 0, 10, 0, 10, 10, 0, 10]})", {5, 0, -3}, {0, 0, -1}},
    };
    for (const auto& c : CASES)
        EXPECT_LT(MapArea(parse_json(c.area).record()).way_out(c.from).distance(c.way), 0.001f)
            << c.area << " " << c.from.x;
    const MapArea fence = MapArea::of_outline({{0, 0}, {10, 0}});
    EXPECT_EQ(fence.way_out({5, 0, 2}), (Vector3{0, 0, 1}));
    EXPECT_FLOAT_EQ(fence.way_out({5, 0, 0}).length(), 1);
    EXPECT_NEAR(fence.distance_to({5, 1.4}), 1.4, 0.001);
}

TEST(MapArea, IsMarkedInItsMiddle)
{
    const char *outline = R"({"form": "vieleck", "pts": [20, 20, 30, 20, 30, 26, 20, 26]})", // it need not say more
        *round = R"({"x": 3, "z": 4, "form": "kreis"})";
    EXPECT_EQ(MapArea(parse_json(outline).record()).middle(), (Vector2{25, 23}));
    EXPECT_EQ(MapArea(parse_json(round).record()).middle(), (Vector2{3, 4}));
}
