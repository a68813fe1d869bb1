#pragma once

#include "base/color.h"

// One fixed day of light, described by a table, and how the real seasons bend its hours.

struct SkyKey {
    double hour;
    double sun_elevation; // degrees
    Color sun_color;
    double sun_energy;
    Color ambient_color;
    double ambient_energy;
    Color top, horizon, fog;
    double darkness; // of the night sky: stars, Milky Way, planets
    double moon_energy;
};

SkyKey blend_sky(double hour);

// Hours of a server's local day at which the real sun rises, stands highest and sets.
struct RealDay {
    double rise = 0, noon = 0, set = -1;
    bool is_real() const { return set >= 0; } // not when the sun stays up or down
};
RealDay real_day(double day_start); // unix time of local midnight; 721 positions of the sun, so keep the answer

// The table's hour for an hour of the clock. Weight 0: the table's own day, 1: the real one.
double schedule_hour(double hour, const RealDay& day, double weight);
