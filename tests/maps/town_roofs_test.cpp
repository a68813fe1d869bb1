#include "game/maps/city/town_roofs.h"

#include <gtest/gtest.h>

static RoofWish house(double x, double width, double depth, int number, double top = 6)
{
    RoofWish wish;
    wish.points = {{x, 0}, {x + width, 0}, {x + width, depth}, {x, depth}};
    least_rectangle(wish.points, wish.footprint);
    wish.bounds = bounds_of(wish.points);
    wish.top = top;
    wish.style = &all_facade_styles()[0];
    wish.building = number;
    return wish;
}

TEST(TownRoofs, RowHousesShareOne)
{
    const struct {
        const char* what;
        std::vector<RoofWish> houses;
        std::size_t roofs;
    } CASES[] = {
        {"three alike, half a metre apart", {house(0, 6, 10, 0), house(6.5, 6, 10, 1), house(13, 6, 10, 2)}, 1},
        {"the middle one is a fifth deeper", {house(0, 6, 10, 0), house(6.5, 6, 12, 1), house(13, 6, 10, 2)}, 3},
        {"a storey higher", {house(0, 6, 10, 0), house(6.5, 6, 10, 1, 8.8)}, 2},
        {"a metre apart", {house(0, 6, 10, 0), house(7, 6, 10, 1)}, 2},
        {"wider than deep", {house(0, 12, 10, 0), house(12, 12, 10, 1)}, 2},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(town_roofs(c.houses).size(), c.roofs) << c.what;
}

TEST(TownRoofs, ShapeDecidesOutsideOfTheQuarters)
{
    const struct {
        double length, width, height;
        const char* style;
    } CASES[] = {
        {10, 10, 15, "hochhaus"},
        {12, 10, 4, "garage"},
        {6, 6, 6, "garage"},
        {60, 40, 8, "gewerbe"},
        {20, 8, 8, "reihe"},
        {20, 10, 8, "putz"},
        {20, 16, 8, "rosa"},
    };
    for (const auto& c : CASES) {
        TurnedRect footprint{{500, 500}, {1, 0}, {c.length / 2, c.width / 2}};
        EXPECT_STREQ(facade_style({500, 500}, footprint, c.height).name, c.style) << c.length << " x " << c.width;
    }
}
