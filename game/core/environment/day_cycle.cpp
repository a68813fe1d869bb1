#include "game/core/environment/day_cycle.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/json.h"
#include "game/core/environment/sky_light.h"
#include "game/core/graphics_settings.h"
#include "game/core/server_clock.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "render/environment.h"
#include "scene/tree.h"

#include <cmath>

static double midnight_now() { return local_midnight(unix_time(), double(server_offset())); }
static double darkness_of(double sun_energy) { return 1 - clamp(sun_energy / 0.45, 0.0, 1.0); }

DayCycle::DayCycle() : Node("DayCycle"), _client(midnight_now(), passed_seconds())
{
    _server.start_tick = passed_seconds();
    static const RemoteCalls CALLS = {{"sync_time", &DayCycle::sync_time, SERVER}};
    answers(CALLS);
}

void DayCycle::enter_world()
{
    if (!has_display() || _light)
        return;
    Owned<SkyLight> light = make<SkyLight>();
    if (Node* map = parent()) {
        light->sun = map->child<DirectionalLight>("Sun");
        light->environment = map->child<Environment>("WorldEnvironment");
    }
    _light = &adopt(std::move(light));
    _update_sky();
}

void DayCycle::configure(const CommandLine& line)
{
    _server.configure(line, passed_seconds());
    if (_server.fixed >= 0)
        print("Tageszeit: fest auf %s", clock_text(_server.fixed));
    else
        print("Tageszeit: Echtzeit (Serverzeit %s), Tempo x%s",
            clock_text(_server.seconds(unix_time(), double(server_offset()), passed_seconds())),
            to_json(Value(_server.speed)));
}

void DayCycle::server_sync(int peer_id)
{
    const double offset = double(server_offset()), unix = unix_time();
    const double seconds = _server.seconds(unix, offset, passed_seconds());
    const double speed = _server.fixed >= 0 ? 0 : _server.speed;
    if (peer_id > 0)
        to_peer(peer_id, &DayCycle::sync_time, seconds, speed, local_midnight(unix, offset), _season);
    else
        to_others(&DayCycle::sync_time, seconds, speed, local_midnight(unix, offset), _season);
}

void DayCycle::sync_time(double seconds, double speed, double day_start, double season)
{
    _client.receive({seconds, speed, day_start, season}, passed_seconds());
    _season = clamp(season, 0.0, 1.0);
    _sky_left = _lamps_left = 0; // who arrives by night sees no evening first, nor waits for its programs
}

void DayCycle::set_season(double percent)
{
    const double season = clamp(percent, 0.0, 100.0) / 100;
    if (std::fabs(season - _season) < 1e-6)
        return;
    _season = season;
    print("Jahreszeit-Einfluss auf den Sonnenstand: %d %%", static_cast<int>(nearest(season * 100)));
    if (network().is_online() && is_server())
        server_sync(0);
}

void DayCycle::_send_time(double seconds)
{
    if (!is_server() || network().peers().empty())
        return;
    // A new day is told at once: whoever lived on in the old one would see New Year a day too early.
    const double midnight = midnight_now();
    _sync_left -= seconds;
    if (_sync_left > 0 && midnight == _told_midnight)
        return;
    _sync_left = 30;
    _told_midnight = midnight;
    server_sync(0);
}

double DayCycle::seconds_of_day() const
{
    if (_frozen >= 0)
        return _frozen;
    return _test_mode > 0 ? test_seconds[static_cast<std::size_t>(_test_mode)] : _client.seconds(passed_seconds());
}

double DayCycle::unix_now() const
{
    return _frozen >= 0 || _test_mode > 0 ? _client.day_start() + seconds_of_day() : _client.unix_now(passed_seconds());
}

double DayCycle::clock_hour() const
{
    return (has_display() ? seconds_of_day() : _server.seconds(unix_time(), double(server_offset()), passed_seconds()))
        / 3600;
}

double DayCycle::_table_hour(double hour) const
{
    if (_season <= 0)
        return hour;
    const double day_start = has_display() ? _client.day_start() : midnight_now();
    if (day_start != _real_day_start) {
        _real_day = real_day(day_start);
        _real_day_start = day_start;
    }
    return schedule_hour(hour, _real_day, _season);
}

double DayCycle::darkness_by_clock() const { return darkness_of(blend_sky(_table_hour(clock_hour())).sun_energy); }
double DayCycle::darkness_now() const { return _light ? darkness_of(_light->sun_energy) : 0; }

void DayCycle::start_on(double day_start) { _client = {day_start, passed_seconds()}; }
void DayCycle::freeze_at(double seconds)
{
    _frozen = seconds;
    if (!_light)
        return;
    _update_sky(); // for the very next picture: another hour may ask for other programs and pictures
    _lamps.select(*this, _light->sun_energy);
    _lamps.fade(10);
}

void DayCycle::set_test_index(int index)
{
    _test_mode = clamp(index, 0, static_cast<int>(test_modes.size()) - 1);
    if (!_light)
        return;
    _update_sky();
    _lamps.select(*this, _light->sun_energy);
}

double DayCycle::_cloud_cover() const
{
    const double cloud_amount = tree().keep<GraphicsSettings>().cloud_amount;
    if (cloud_amount <= 0.005)
        return 0;
    const double swell = 1 + 0.2 * (1 - cloud_level) * std::sin((unix_time() + double(server_offset())) / 2400);
    return clamp((0.05 + 0.95 * cloud_level) * (0.4 + 1.2 * cloud_amount) * swell, 0.02, 1.0);
}

void DayCycle::_update_sky()
{
    _light->look_up(unix_now());
    const double cloud_time = seconds_within_day(unix_time() + double(server_offset()));
    _light->apply({_table_hour(seconds_of_day() / 3600), _season, _cloud_cover(), cloud_time, comet_enabled});
    applied(_light->key.top, _light->key.horizon);
}

void DayCycle::frame(double seconds)
{
    _send_time(seconds);
    if (!_light)
        return;
    if ((_sky_left -= seconds) <= 0) {
        _sky_left = 0.1;
        _update_sky();
    }
    if ((_lamps_left -= seconds) <= 0) {
        _lamps_left = 0.3;
        _lamps.select(*this, _light->sun_energy);
    }
    _lamps.fade(seconds);
}

std::string DayCycle::sky_info() const
{
    if (!_light)
        return "";
    const double altitude = degrees(std::asin(clamp<double>(_light->bodies.moon.y, -1, 1)));
    return format("Mond: %.0f Grad hoch, %.0f %% beleuchtet, %s\nWolken vom Server: %.1f von 10, Regler Wolken %.2f, "
                  "Bedeckung am Himmel %.0f %%",
        altitude, _light->bodies.moon_illumination * 100,
        altitude > 0 ? "ueber dem Horizont" : "unter dem Horizont (nicht zu sehen)", cloud_level * 10,
        tree().keep<GraphicsSettings>().cloud_amount, _cloud_cover() * 100);
}
