#include "game/core/environment/night_sky.h"

#include "math/scalar.h"

#include <cmath>

static Vector3 equatorial(double right_ascension, double declination)
{
    return {static_cast<float>(std::cos(declination) * std::cos(right_ascension)),
        static_cast<float>(std::cos(declination) * std::sin(right_ascension)),
        static_cast<float>(std::sin(declination))};
}

NightSky NightSky::at(double unix)
{
    const double date = Astronomy::julian_date(unix), sidereal = Astronomy::sidereal_time(date);
    auto world = [&](double right_ascension, double declination) {
        return Astronomy::to_world(right_ascension, declination, sidereal);
    };
    NightSky sky;
    sky.axis_x = world(0, 0);
    sky.axis_y = world(PI / 2, 0);
    sky.axis_z = world(0, PI / 2);

    const Astronomy::MoonPosition moon = Astronomy::moon(date);
    const Astronomy::SunPosition sun = Astronomy::sun(date);
    sky.moon = world(moon.right_ascension, moon.declination);
    sky.moon_illumination = moon.illumination;
    sky.sun = world(sun.right_ascension, sun.declination);

    for (int i = 0; i < Astronomy::PLANET_COUNT; ++i) {
        const auto planet = Astronomy::planet(static_cast<Astronomy::Planet>(i), date);
        sky.planets[static_cast<std::size_t>(i)] = {
            world(planet.right_ascension, planet.declination), clamp(0.55 + 0.17 * (1.5 - planet.magnitude), 0.4, 1.8)};
    }

    // The comet stands still among the stars; its tail points away from the sun.
    const double comet_ra = radians(209.204), comet_dec = radians(74.375);
    sky.comet = world(comet_ra, comet_dec);
    const Vector3 head = equatorial(comet_ra, comet_dec), light = equatorial(sun.right_ascension, sun.declination);
    const Vector3 away = normalized(head * dot(light, head) - light);
    const double length = radians(COMET_TAIL_DEG);
    const Vector3 end
        = normalized(head * static_cast<float>(std::cos(length)) + away * static_cast<float>(std::sin(length)));
    sky.comet_tail = world(std::atan2(end.y, end.x), std::asin(clamp(end.z, -1.0f, 1.0f)));
    return sky;
}
