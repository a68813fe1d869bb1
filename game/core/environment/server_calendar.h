#pragma once

#include "game/core/environment/day_cycle.h"

#include <cmath>

// Seconds of the server's own calendar, wherever this machine stands and whatever its clock says. The server's midnight
// tells how far it is ahead of UTC.
inline double server_calendar(const DayCycle& day)
{
    const double now = day.unix_now(), midnight = now - day.seconds_of_day();
    double ahead = DAY - std::fmod(midnight, DAY);
    if (ahead > 14 * 3600)
        ahead -= DAY;
    return now + std::round(ahead / 900) * 900;
}
