#pragma once

#include <string>
#include <string_view>

class CommandLine;

// The two ends of the game's one clock. Seconds of the day run from 0 to 86400; "tick" counts seconds of this program.
inline constexpr double DAY = 86400;

double seconds_within_day(double seconds); // positive
std::string clock_text(double seconds);    // "07:05"
double local_midnight(double unix, double offset);

// What a server tells its clients, now and then.
struct ClockSync {
    double seconds = 0;
    double speed = 0;
    double day_start = 0; // unix time of the server's last local midnight
    double season = 0;
};

// The server's local time, a fixed time, or one that runs faster or slower.
struct ServerClock {
    double fixed = -1;
    double speed = 1;
    double start_tick = 0;

    void configure(const CommandLine& line, double tick); // daylight, daylight-time, daylight-speed
    double seconds(double unix, double offset, double tick) const;
};

// What a client shows between two messages.
class ClientClock {
public:
    ClientClock(double day_start, double tick) : _day_start(day_start), _base_tick(tick) {}

    void receive(const ClockSync& sync, double tick);
    double seconds(double tick) const { return seconds_within_day(_running(tick)); }
    double day_start() const { return _day_start; }
    // The real date with the shown time. At real speed it runs on past midnight, so that nobody lives a day in the
    // past until the next message.
    double unix_now(double tick) const { return _day_start + (_speed == 1 ? _running(tick) : seconds(tick)); }

private:
    double _running(double tick) const { return _base + (tick - _base_tick) * _speed; }
    double _day_start;
    double _base_tick;
    double _base = 70200; // 19:30, until the server has told
    double _speed = 0;
};
