#include "game/maps/town/land_shade.h"

#include <gtest/gtest.h>

TEST(LandShade, LiesBehindWhatStandsInTheLight)
{
    constexpr int WIDE = LandShade::WIDE, MIDDLE = WIDE / 2;
    LandShade::Land land{
        WIDE, std::vector<unsigned char>(WIDE * WIDE, 255), std::vector<unsigned char>(WIDE * WIDE / 4)};
    for (int z = -1; z <= 1; ++z)
        for (int x = -1; x <= 1; ++x)
            land.high[std::size_t((MIDDLE / 2 + z) * WIDE / 2 + MIDDLE / 2 + x)] = 50; // ten metres
    for (auto [x, z] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
        const Pixels seen = LandShade::around(land, 0, 0, normalized({float(x), 1, float(z)}));
        auto light = [&, x = x, z = z](int towards) { return seen.at(MIDDLE + towards * x, MIDDLE + towards * z).g; };
        EXPECT_LT(light(-8), 0.3f) << x << " " << z;
        EXPECT_GT(light(-15), 0.9f) << x << " " << z;
        EXPECT_GT(light(5), 0.9f) << x << " " << z;
    }
}
