#include "game/screen/windows/gm_travel.h"

#include "game/core/map_geo.h"

#include <gtest/gtest.h>

TEST(GmMenu, UnderstandsPlacesAsTheyAreTyped)
{
    const GeoPlace home = MapGeo::to_gps({100, -50});
    const struct {
        std::string text;
        std::optional<Vector2> place;
    } CASES[] = {
        {" 12 -30.5 ", Vector2{12, -30.5}},
        {"12,5 30", Vector2{12, 5}}, // a comma parts numbers
        {"12; 7 und mehr", Vector2{12, 7}},
        {"GPS " + std::to_string(home.latitude) + ", " + std::to_string(home.longitude), Vector2{100, -50}},
        {"gps 52", {}},
        {"12 nord", {}},
        {"", {}},
    };
    for (const auto& c : CASES) {
        const std::optional<Vector2> place = GmTravel::read_place(c.text);
        ASSERT_EQ(place.has_value(), c.place.has_value()) << c.text;
        if (place)
            EXPECT_LT((*place - *c.place).length(), 0.2) << c.text;
    }
}
