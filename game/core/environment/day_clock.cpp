#include "game/core/environment/day_clock.h"

#include "base/letters.h"
#include "base/text.h"
#include "system/command_line.h"

#include <charconv>
#include <cmath>

double seconds_within_day(double seconds)
{
    double rest = std::fmod(seconds, DAY);
    return rest < 0 ? rest + DAY : rest;
}

double read_clock(std::string_view text)
{
    const std::vector<std::string> parts = split(trimmed(text), ':');
    int numbers[2] = {};
    if (parts.size() != 2)
        return -1;
    for (int i = 0; i < 2; ++i) {
        const std::string_view part = trimmed(parts[static_cast<std::size_t>(i)]);
        const char* end = part.data() + part.size();
        if (part.empty() || std::from_chars(part.data(), end, numbers[i]).ptr != end)
            return -1;
    }
    const auto [hour, minute] = numbers;
    return hour >= 0 && hour < 24 && minute >= 0 && minute < 60 ? hour * 3600 + minute * 60 : -1;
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
    const double time = read_clock(line.text("daylight-time"));
    if (time >= 0)
        fixed = time;
    speed = line.has("daylight-speed") ? std::max(line.number("daylight-speed", 0), 0.0) : 1;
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
