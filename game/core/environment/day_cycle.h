#pragma once

#include "base/color.h"
#include "game/core/environment/day_clock.h"
#include "game/core/environment/sky_keys.h"
#include "game/core/environment/street_lamps.h"
#include "scene/signal.h"

class SkyLight;

// The one clock of the game world. The server keeps it and tells the clients; with a display it also makes the light.
class DayCycle : public Node {
public:
    DayCycle();

    // Set before it enters the world
    bool comet_enabled = false;
    std::vector<std::string> test_modes{"Serverzeit", "6:00 Uhr", "12:00 Uhr", "18:00 Uhr", "0:00 Uhr"};
    std::vector<double> test_seconds{-1, 21600, 43200, 64800, 0};

    // Server
    void configure(const CommandLine& line);
    void server_sync(int peer_id);   // 0: to all
    void set_season(double percent); // how much the real course of the sun replaces the game's own day

    // Both; without a display they follow the server's clock
    double clock_hour() const;
    double season() const { return _season; } // 0 to 1: how much the real year counts
    double darkness_by_clock() const;         // 0 day to 1 night; from 0.65 on it counts as night

    // What this machine shows
    double seconds_of_day() const;
    double unix_now() const;
    double darkness_now() const;
    void freeze_at(double seconds);  // below 0: runs on
    void start_on(double day_start); // another date, until the server tells its own
    void set_test_index(int index);
    int test_index() const { return _test_mode; }
    std::string sky_info() const;

    double cloud_level = 0.3; // 0 to 1, by the weather

    // Light and sky were just written: the moment to change them, with the sky's colours at its top and horizon.
    Signal<Color, Color> applied;
    SkyLight* light() const { return _light; } // nothing without a display

private:
    void enter_world() override;
    void frame(double seconds) override;
    void sync_time(double seconds, double speed, double day_start, double season);
    void _send_time(double seconds);
    void _update_sky();
    double _table_hour(double hour) const;
    double _cloud_cover() const;

    ServerClock _server;
    ClientClock _client;
    double _season = 0;
    mutable RealDay _real_day;
    mutable double _real_day_start = -1;
    double _frozen = -1;
    int _test_mode = 0;
    double _sync_left = 30, _told_midnight = _client.day_start();

    SkyLight* _light = nullptr;
    StreetLamps _lamps;
    double _sky_left = 0, _lamps_left = 0;
};
