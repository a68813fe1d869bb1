#include "game/core/environment/sky_keys.h"

#include "game/core/environment/astronomy.h"
#include "math/scalar.h"

#include <cmath>
#include <iterator>

// Hour, sun's elevation, colour, energy; ambient colour, energy; sky top, horizon and far things; darkness; moon's
// energy. Colours are amounts of light, see Environment::is_outdoors.
static const SkyKey KEYS[] = {
    {0.0, -40.0, {0.5, 0.6, 1.0}, 0.0, {0.16, 0.2, 0.42}, 0.16, {0.012, 0.018, 0.06}, {0.04, 0.06, 0.14},
        {0.04, 0.05, 0.11}, 1.0, 0.16},
    {5.5, -12.0, {0.5, 0.6, 1.0}, 0.0, {0.16, 0.2, 0.42}, 0.16, {0.012, 0.018, 0.06}, {0.05, 0.06, 0.14},
        {0.04, 0.05, 0.11}, 1.0, 0.14},
    {5.75, -2.0, {1.0, 0.42, 0.22}, 0.18, {0.3, 0.28, 0.45}, 0.22, {0.1, 0.12, 0.3}, {0.95, 0.38, 0.2},
        {0.45, 0.28, 0.3}, 0.4, 0.05},
    {6.0, 5.0, {1.0, 0.58, 0.32}, 0.4, {0.4, 0.42, 0.55}, 0.3, {0.17, 0.27, 0.55}, {0.92, 0.52, 0.32}, {0.5, 0.4, 0.4},
        0.0, 0.0},
    {9.0, 30.0, {1.0, 0.9, 0.78}, 0.9, {0.55, 0.62, 0.75}, 0.48, {0.22, 0.42, 0.8}, {0.66, 0.76, 0.9},
        {0.68, 0.76, 0.88}, 0.0, 0.0},
    {12.0, 52.0, {1.0, 0.97, 0.9}, 1.1, {0.6, 0.67, 0.8}, 0.55, {0.18, 0.4, 0.85}, {0.62, 0.76, 0.93}, {0.7, 0.78, 0.9},
        0.0, 0.0},
    {15.0, 38.0, {1.0, 0.95, 0.85}, 1.0, {0.6, 0.66, 0.78}, 0.52, {0.2, 0.4, 0.82}, {0.66, 0.76, 0.9},
        {0.7, 0.77, 0.88}, 0.0, 0.0},
    {18.0, 20.0, {1.0, 0.8, 0.55}, 0.8, {0.52, 0.55, 0.7}, 0.42, {0.24, 0.38, 0.72}, {0.9, 0.66, 0.46},
        {0.62, 0.55, 0.55}, 0.0, 0.0},
    {19.5, 8.0, {1.0, 0.62, 0.38}, 0.45, {0.42, 0.46, 0.62}, 0.32, {0.12, 0.15, 0.32}, {0.9, 0.4, 0.2},
        {0.4, 0.33, 0.4}, 0.12, 0.03},
    {20.25, 1.0, {1.0, 0.42, 0.22}, 0.18, {0.3, 0.32, 0.5}, 0.24, {0.06, 0.08, 0.2}, {0.78, 0.25, 0.14},
        {0.25, 0.2, 0.28}, 0.5, 0.08},
    {21.0, -6.0, {0.5, 0.6, 1.0}, 0.0, {0.2, 0.24, 0.45}, 0.2, {0.02, 0.03, 0.09}, {0.16, 0.09, 0.14},
        {0.07, 0.07, 0.14}, 0.9, 0.12},
    {22.5, -25.0, {0.5, 0.6, 1.0}, 0.0, {0.17, 0.21, 0.43}, 0.17, {0.014, 0.02, 0.07}, {0.06, 0.06, 0.15},
        {0.05, 0.06, 0.12}, 1.0, 0.15},
    {24.0, -40.0, {0.5, 0.6, 1.0}, 0.0, {0.16, 0.2, 0.42}, 0.16, {0.012, 0.018, 0.06}, {0.04, 0.06, 0.14},
        {0.04, 0.05, 0.11}, 1.0, 0.16},
};

SkyKey blend_sky(double hour)
{
    std::size_t i = 0;
    while (i + 2 < std::size(KEYS) && hour >= KEYS[i + 1].hour)
        ++i;
    const SkyKey &a = KEYS[i], &b = KEYS[i + 1];
    const double u = smooth_step(a.hour, b.hour, hour);
    return {hour, mix(a.sun_elevation, b.sun_elevation, u), a.sun_color.mixed(b.sun_color, u),
        mix(a.sun_energy, b.sun_energy, u), a.ambient_color.mixed(b.ambient_color, u),
        mix(a.ambient_energy, b.ambient_energy, u), a.top.mixed(b.top, u), a.horizon.mixed(b.horizon, u),
        a.fog.mixed(b.fog, u), mix(a.darkness, b.darkness, u), mix(a.moon_energy, b.moon_energy, u)};
}

RealDay real_day(double day_start)
{
    constexpr double HORIZON = -0.01454; // the sun's upper edge touches it
    constexpr double EVERY = 120;
    RealDay day;
    double rise = -1, highest = -2, before = 0;
    for (double t = 0; t <= 86400; t += EVERY) {
        const double date = Astronomy::julian_date(day_start + t);
        const Astronomy::SunPosition sun = Astronomy::sun(date);
        const double height
            = Astronomy::to_world(sun.right_ascension, sun.declination, Astronomy::sidereal_time(date)).y;
        if (height > highest) {
            highest = height;
            day.noon = t / 3600;
        }
        if (t > 0 && (before < HORIZON) != (height < HORIZON)) {
            const double hour = (t - EVERY + EVERY * (HORIZON - before) / (height - before)) / 3600;
            if (height < HORIZON)
                day.set = hour;
            else if (rise < 0)
                rise = hour;
        }
        before = height;
    }
    day.rise = rise;
    return rise >= 0 && day.set > rise ? day : RealDay{};
}

double schedule_hour(double hour, const RealDay& day, double weight)
{
    constexpr double RISE = 5.83, NOON = 12, SET = 20.36; // the table's
    if (!day.is_real())
        return hour;
    const double rise = mix(RISE, day.rise, weight), noon = mix(NOON, day.noon, weight);
    const double set = mix(SET, day.set, weight);
    auto at_least = [](double length) { return length < 0.01 ? 0.01 : length; };
    auto within_day = [](double value) { return value - 24 * std::floor(value / 24); };
    if (rise <= hour && hour <= noon)
        return RISE + (NOON - RISE) * (hour - rise) / at_least(noon - rise);
    if (noon < hour && hour <= set)
        return NOON + (SET - NOON) * (hour - noon) / at_least(set - noon);
    const double since = within_day(hour - set), night = at_least(24 + rise - set);
    return within_day(SET + since / night * (24 + RISE - SET));
}
