#include "game/core/environment/astronomy.h"
#include "game/core/environment/sky_keys.h"
#include "math/scalar.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Astronomy, DirectionsOfTheSky)
{
    EXPECT_DOUBLE_EQ(Astronomy::julian_date(946728000), Astronomy::J2000);
    EXPECT_NEAR(Astronomy::sidereal_time(Astronomy::J2000), radians(280.46061837 + Astronomy::LONGITUDE), 1e-9);
    const double latitude = radians(Astronomy::LATITUDE);
    EXPECT_NEAR(Astronomy::to_world(1, PI / 2, 2.5).y, std::sin(latitude), 1e-6); // the pole, always in the north
    EXPECT_LT(Astronomy::to_world(1, PI / 2, 2.5).z, -0.5);
    EXPECT_NEAR(Astronomy::to_world(2, 0, 2 - PI / 2).x, 1, 1e-6); // rises in the east
}

// From almanacs.
TEST(Astronomy, KnownDates)
{
    auto at = [](double unix) { return Astronomy::julian_date(unix); };
    EXPECT_NEAR(degrees(Astronomy::sun(at(1750473720)).declination), 23.44, 0.01); // solstice, 21 June 2025
    EXPECT_LT(Astronomy::moon(at(1773883380)).illumination, 0.02);                 // new moon, 19 March 2026
    EXPECT_GT(Astronomy::moon(at(1772537880)).illumination, 0.995);                // full moon, 3 March 2026
    const auto jupiter = Astronomy::planet(Astronomy::JUPITER, at(1768035600));    // opposition, 10 January 2026
    const auto sun = Astronomy::sun(at(1768035600));
    EXPECT_NEAR(std::fabs(wrapped_angle(jupiter.right_ascension - sun.right_ascension)), PI, radians(1.5));
    EXPECT_NEAR(jupiter.magnitude, -2.7, 0.1);
}

TEST(SkyKeys, BlendAndSeason)
{
    EXPECT_DOUBLE_EQ(blend_sky(12).sun_energy, 1.1);
    EXPECT_DOUBLE_EQ(blend_sky(0).moon_energy, blend_sky(24).moon_energy);
    EXPECT_NEAR(blend_sky(20.416).sun_energy, 0.157, 0.002);

    const RealDay winter{7.8, 12.4, 16.6};
    const struct {
        double hour, weight, expected;
    } CASES[] = {
        {7.8, 1, 5.83},
        {12.4, 1, 12},
        {16.6, 1, 20.36},
        {2, 1, 2.22},
        {(5.83 + 7.8) / 2, 0.5, 5.83},
        {9, 0, 9},
    };
    for (const auto& c : CASES)
        EXPECT_NEAR(schedule_hour(c.hour, winter, c.weight), c.expected, 0.01) << c.hour;
    EXPECT_EQ(schedule_hour(3, RealDay{}, 1), 3);

    const RealDay solstice = real_day(1766358000); // 22 December 2025, Berlin time
    EXPECT_NEAR(solstice.rise, 8.65, 0.1);
    EXPECT_NEAR(solstice.noon, 12.4, 0.1);
    EXPECT_NEAR(solstice.set, 16.15, 0.1);
}
