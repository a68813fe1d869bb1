#include "game/core/environment/day_clock.h"

#include "base/calendar.h"
#include "base/text.h"
#include "system/command_line.h"

#include <cmath>
#include <cstdlib>

double seconds_within_day(double seconds)
{
    double rest = std::fmod(seconds, DAY);
    return rest < 0 ? rest + DAY : rest;
}

std::string clock_text(double seconds)
{
    const int minutes = static_cast<int>(seconds / 60);
    return format("%02d:%02d", minutes / 60 % 24, minutes % 60);
}

double local_midnight(double unix, double offset) { return std::floor((unix + offset) / DAY) * DAY - offset; }

void ServerClock::configure(const CommandLine& line, double tick)
{
    static constexpr struct {
        const char* name;
        double seconds;
    } MODES[] = {{"dusk", 70200}, {"day", 43200}, {"night", 0}, {"dawn", 20700}};
    fixed = -1;
    for (const auto& mode : MODES)
        if (line.text("daylight") == mode.name)
            fixed = mode.seconds;
    if (const int time = read_clock(line.text("daylight-time")); time >= 0)
        fixed = time;
    const double wanted = std::atof(line.text("daylight-speed").c_str()); // "60x" is 60
    speed = !line.has("daylight-speed") ? 1 : std::isfinite(wanted) ? std::max(wanted, 0.0) : 0;
    start_tick = tick;
}

double ServerClock::seconds(double unix, double offset, double tick) const
{
    return fixed >= 0 ? fixed
                      : seconds_within_day(seconds_within_day(unix + offset) + (tick - start_tick) * (speed - 1));
}

void ClientClock::receive(const ClockSync& sync, double tick)
{
    _base = seconds_within_day(sync.seconds);
    _speed = std::max(sync.speed, 0.0);
    _base_tick = tick;
    _day_start = sync.day_start;
}
