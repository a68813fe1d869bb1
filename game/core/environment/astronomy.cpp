#include "game/core/environment/astronomy.h"

#include "math/scalar.h"

#include <cmath>

namespace {

double positive(double value, double range)
{
    double rest = std::fmod(value, range);
    return rest < 0 ? rest + range : rest;
}

double sin_deg(double angle) { return std::sin(radians(angle)); }

struct Place {
    double x, y, z;
    double length() const { return std::sqrt(x * x + y * y + z * z); }
};

// Semi-major axis (AU), eccentricity, inclination, mean longitude, longitude of the perihelion, of the ascending node
// (degrees), each with its change a century: "Keplerian Elements for Approximate Positions of the Major Planets",
// JPL Solar System Dynamics, table 1, for the years 1800 to 2050.
struct Elements {
    double value[6], rate[6];
};
constexpr Elements EARTH = {{1.00000261, 0.01671123, -0.00001531, 100.46457166, 102.93768193, 0.0},
    {0.00000562, -0.00004392, -0.01294668, 35999.37244981, 0.32327364, 0.0}};
constexpr Elements PLANETS[] = {
    {{0.38709927, 0.20563593, 7.00497902, 252.2503235, 77.45779628, 48.33076593},
        {0.00000037, 0.00001906, -0.00594749, 149472.67411175, 0.16047689, -0.12534081}},
    {{0.72333566, 0.00677672, 3.39467605, 181.9790995, 131.60246718, 76.67984255},
        {0.0000039, -0.00004107, -0.0007889, 58517.81538729, 0.00268329, -0.27769418}},
    {{1.52371034, 0.0933941, 1.84969142, -4.55343205, -23.94362959, 49.55953891},
        {0.00001847, 0.00007882, -0.00813131, 19140.30268499, 0.44441088, -0.29257343}},
    {{5.202887, 0.04838624, 1.30439695, 34.39644051, 14.72847983, 100.47390909},
        {-0.00011607, -0.00013253, -0.00183714, 3034.74612775, 0.21252668, 0.20469106}},
    {{9.53667594, 0.05386179, 2.48599187, 49.95424423, 92.59887831, 113.66242448},
        {-0.0012506, -0.00050991, 0.00193609, 1222.49362201, -0.41897216, -0.28867794}},
};
constexpr double BASE_MAGNITUDE[] = {-0.42, -4.4, -1.52, -9.4, -8.88};

Place heliocentric(const Elements& elements, double centuries)
{
    double now[6];
    for (int i = 0; i < 6; ++i)
        now[i] = elements.value[i] + elements.rate[i] * centuries;
    const double a = now[0], e = now[1], inclination = radians(now[2]), node = radians(now[5]);
    const double perihelion = radians(now[4] - now[5]), anomaly = radians(positive(now[3] - now[4], 360));

    double eccentric = anomaly + e * std::sin(anomaly);
    for (int i = 0; i < 6; ++i)
        eccentric -= (eccentric - e * std::sin(eccentric) - anomaly) / (1 - e * std::cos(eccentric));
    const double x = a * (std::cos(eccentric) - e), y = a * std::sqrt(1 - e * e) * std::sin(eccentric);

    const double cw = std::cos(perihelion), sw = std::sin(perihelion), cn = std::cos(node), sn = std::sin(node);
    const double ci = std::cos(inclination), si = std::sin(inclination);
    return {(cw * cn - sw * sn * ci) * x + (-sw * cn - cw * sn * ci) * y,
        (cw * sn + sw * cn * ci) * x + (-sw * sn + cw * cn * ci) * y, sw * si * x + cw * si * y};
}

} // namespace

double Astronomy::julian_date(double unix) { return unix / 86400 + 2440587.5; }

double Astronomy::sidereal_time(double julian_date)
{
    return radians(positive(280.46061837 + 360.98564736629 * (julian_date - J2000) + LONGITUDE, 360));
}

Vector3 Astronomy::to_world(double right_ascension, double declination, double sidereal_time)
{
    const double latitude = radians(LATITUDE), hour_angle = sidereal_time - right_ascension;
    const double sine = std::sin(declination) * std::sin(latitude)
        + std::cos(declination) * std::cos(latitude) * std::cos(hour_angle);
    const double altitude = std::asin(clamp(sine, -1.0, 1.0));
    const double azimuth = std::atan2(std::sin(hour_angle),
                               std::cos(hour_angle) * std::sin(latitude) - std::tan(declination) * std::cos(latitude))
        + PI;
    return {static_cast<float>(std::cos(altitude) * std::sin(azimuth)), static_cast<float>(std::sin(altitude)),
        static_cast<float>(-std::cos(altitude) * std::cos(azimuth))};
}

Astronomy::SunPosition Astronomy::sun(double julian_date)
{
    const double days = julian_date - J2000;
    const double anomaly = 357.528 + 0.9856003 * days;
    const double longitude
        = radians(positive(280.46 + 0.9856474 * days, 360) + 1.915 * sin_deg(anomaly) + 0.02 * sin_deg(2 * anomaly));
    const double tilt = radians(23.439 - 0.0000004 * days);
    return {positive(std::atan2(std::cos(tilt) * std::sin(longitude), std::cos(longitude)), TAU),
        std::asin(std::sin(tilt) * std::sin(longitude)), longitude};
}

Astronomy::MoonPosition Astronomy::moon(double julian_date)
{
    const double t = (julian_date - J2000) / 36525;
    const double longitude = radians(218.32 + 481267.881 * t + 6.29 * sin_deg(135.0 + 477198.87 * t)
        - 1.27 * sin_deg(259.3 - 413335.36 * t) + 0.66 * sin_deg(235.7 + 890534.22 * t)
        + 0.21 * sin_deg(269.9 + 954397.74 * t) - 0.19 * sin_deg(357.5 + 35999.05 * t)
        - 0.11 * sin_deg(186.5 + 966404.03 * t));
    const double latitude = radians(5.13 * sin_deg(93.3 + 483202.02 * t) + 0.28 * sin_deg(228.2 + 960400.89 * t)
        - 0.28 * sin_deg(318.3 + 6003.15 * t) - 0.17 * sin_deg(217.6 - 407332.21 * t));
    const double l = std::cos(latitude) * std::cos(longitude), flat = std::cos(latitude) * std::sin(longitude);
    const double m = 0.9175 * flat - 0.3978 * std::sin(latitude), n = 0.3978 * flat + 0.9175 * std::sin(latitude);
    return {positive(std::atan2(m, l), TAU), std::asin(clamp(n, -1.0, 1.0)),
        (1 - std::cos(latitude) * std::cos(longitude - sun(julian_date).ecliptic_longitude)) / 2};
}

Astronomy::PlanetPosition Astronomy::planet(Planet planet, double julian_date)
{
    const double t = (julian_date - J2000) / 36525;
    const Place from_sun = heliocentric(PLANETS[planet], t), earth = heliocentric(EARTH, t);
    const Place seen{from_sun.x - earth.x, from_sun.y - earth.y, from_sun.z - earth.z};
    const double tilt = radians(23.43929111 - 0.0130042 * t);
    const double y = seen.y * std::cos(tilt) - seen.z * std::sin(tilt);
    const double z = seen.y * std::sin(tilt) + seen.z * std::cos(tilt), distance = seen.length();
    return {positive(std::atan2(y, seen.x), TAU), std::asin(clamp(z / distance, -1.0, 1.0)),
        BASE_MAGNITUDE[planet] + 5 * std::log10(from_sun.length() * distance)};
}
