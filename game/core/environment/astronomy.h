#pragma once

#include "math/vector3.h"

// Where sun, moon and planets stand above the home town. Published low-precision formulas: good to a fraction of a
// degree, without refraction and parallax. Angles in radians, right ascensions from 0 to 2 pi.
class Astronomy {
public:
    // The home town lies in the north of Germany. The whole sky follows from this place.
    static constexpr double LATITUDE = 53.05, LONGITUDE = 8.62;
    static constexpr double J2000 = 2451545.0;

    struct SunPosition {
        double right_ascension, declination, ecliptic_longitude;
    };
    struct MoonPosition {
        double right_ascension, declination, illumination; // of the disc: 0 new, 1 full
    };
    struct PlanetPosition {
        double right_ascension, declination, magnitude;
    };
    enum Planet { MERKUR, VENUS, MARS, JUPITER, SATURN, PLANET_COUNT };

    static double julian_date(double unix);
    static double sidereal_time(double julian_date); // at the home town
    // East is +x, up +y, south +z.
    static Vector3 to_world(double right_ascension, double declination, double sidereal_time);

    static SunPosition sun(double julian_date);
    static MoonPosition moon(double julian_date);
    static PlanetPosition planet(Planet planet, double julian_date);
};
