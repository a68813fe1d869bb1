#include "game/core/environment/weather_view.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/lightning.h"
#include "game/core/environment/precipitation.h"
#include "game/core/environment/sky_light.h"
#include "game/core/environment/weather_audio.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/network.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>

static Color grey(Color c, double brightness)
{
    const double luma = (0.3 * c.r + 0.59 * c.g + 0.11 * c.b) * brightness;
    return {0.97 * luma, luma, 1.04 * luma};
}

WeatherView::WeatherView(DayCycle& day) : Node("WeatherView"), _day(day) {}

void WeatherView::ready()
{
    _precipitation = &add<Precipitation>();
    _audio = &add<WeatherAudio>();
    _day.applied.connect(*this, [this](Color, Color) {
        if (_was_active)
            _write();
    });
}

void WeatherView::leave_world() // it neither rains nor snows in a cellar
{
    SurfaceWeather& surfaces = tree().keep<SurfaceWeather>();
    surfaces.wet = surfaces.snow = surfaces.wind = 0;
}

void WeatherView::follow(const Weather::State& told, const Weather::State& before)
{
    if (_is_test)
        return;
    if (before.sky[WeatherSlider::LIGHTNING] < 1 && told.sky[WeatherSlider::LIGHTNING] >= 1)
        _next_strike = 3;
    _told = told;
    if (network().is_catching_up()) { // newcomers see it as it is, without a change of weather
        show_at_once(told);
        _is_test = false;
    }
}

void WeatherView::show(const Weather::State& state)
{
    _is_test = true;
    _told = state;
    _clouds = state.clouds;
    _ground = {state.cover, state.wet};
    _next_strike = 3;
}

Weather::State WeatherView::now() const
{
    return {static_cast<float>(_clouds), static_cast<float>(_ground.cover), static_cast<float>(_ground.wet), _told.sky};
}

void WeatherView::hold_flash(double brightness)
{
    _flash = _held_flash = brightness;
    _next_strike = 1e5;
}

void WeatherView::show_at_once(const Weather::State& state)
{
    show(state);
    _shown = state.sky;
    _day.cloud_level = _clouds / 10;
    if (_precipitation)
        _precipitation->restart();
}

void WeatherView::show_at_once(const CommandLine& line)
{
    const int number = weather_kind_named(lower_case(line.text("weather")));
    if (number < 0 && line.has("weather"))
        warn("Es gibt kein Wetter \"%s\", nur %s.", line.text("weather"), weather_names());
    if (number < 0 && !line.has("weather-cover") && !line.has("clouds"))
        return;
    const auto kind = static_cast<WeatherKind>(std::max(number, 0));
    const WeatherKindRow& row = weather_kind(kind);
    const double cover = line.number("weather-cover", kind == WeatherKind::SNOW);
    const double clouds = line.has("clouds") ? 10 * line.number("clouds") : std::max(_clouds, row.least_clouds);
    show_at_once({static_cast<float>(clamp(clouds, 0.0, 10.0)), static_cast<float>(clamp(cover, 0.0, 1.0)),
        row.preset[WeatherSlider::RAIN] > 0 ? 1.0f : 0.0f, row.preset});
}

double WeatherView::_wind() const
{
    return clamp(_shown[WeatherSlider::WIND] + _shown[WeatherSlider::GUST] * _gust, 0.0, 150.0);
}

double WeatherView::_gloom() const
{
    return clamp(0.35 * _shown[WeatherSlider::FOG] + 0.15 * _shown[WeatherSlider::RAIN]
                   + 0.1 * _shown[WeatherSlider::SNOW],
               0.0, 100.0)
        / 100;
}

double WeatherView::_overcast() const { return clamp(smooth_step(3, 10, _clouds) * 0.85 + _gloom(), 0.0, 1.0); }

bool WeatherView::_has_weather() const
{
    for (int i = 0; i < WeatherSlider::COUNT; ++i)
        if (_shown[static_cast<std::size_t>(i)] > 0.5f || _told.sky[static_cast<std::size_t>(i)] > 0.5f)
            return true;
    return false;
}

void WeatherView::frame(double seconds)
{
    for (std::size_t i = 0; i < _shown.size(); ++i)
        _shown[i] += (_told.sky[i] - _shown[i]) * static_cast<float>(approach(1.4, seconds));
    if ((_gust_left -= seconds) <= 0) {
        _gust_left = _random.real(2, 7);
        const double strength = _random.share();
        _gust_aim = strength * strength; // weak ones are more common
    }
    _gust += (_gust_aim - _gust) * approach(1.2, seconds);
    if (_is_test) {
        _ground.pass(60 * seconds, _told.sky, _day.clock_hour());
    } else {
        _ground.cover += (_told.cover - _ground.cover) * approach(0.3, seconds);
        _ground.wet += (_told.wet - _ground.wet) * approach(0.3, seconds);
    }
    _clouds += (_told.clouds - _clouds) * approach(0.25, seconds);
    _day.cloud_level = _clouds / 10;

    if ((_shelter_left -= seconds) <= 0) {
        _shelter_left = 0.15;
        _shelter_aim = _has_weather() && _is_sheltered();
    }
    _shelter += (_shelter_aim - _shelter) * approach(4, seconds);

    if (_shown[WeatherSlider::LIGHTNING] >= 1 && (_next_strike -= seconds) <= 0) {
        _next_strike = _random.real(0.6, 1.4) * 350 / _shown[WeatherSlider::LIGHTNING];
        _strike();
    }
    _flash = std::max(_flash - 5 * seconds, _held_flash);

    const double wind = _wind(), rain = std::pow(_shown[WeatherSlider::RAIN] / 100, 0.6),
                 snow = std::pow(_shown[WeatherSlider::SNOW] / 100, 0.6);
    tree().keep<SurfaceWeather>().wind = static_cast<float>(wind / 100);
    const bool is_active = _has_weather() || _flash > 0 || _overcast() > 0.005 || _ground.cover > 0.005
        || _ground.wet > 0.005 || std::max(rain, snow) > 0.01;
    if (is_active || _was_active) // once more when it turns quiet
        _write();
    _was_active = is_active;

    _precipitation->update(_shown, wind / 100 * 6);
    _audio->update(seconds, rain, wind / 100, _shown[WeatherSlider::GUST] / 100 * _gust, _shelter);
}

// From the day's own values, never from what stands there now.
void WeatherView::_write()
{
    SkyLight* light = _day.light();
    if (!light || !light->environment)
        return;
    const SkyKey& key = light->key;
    const double overcast = _overcast(), flash = _flash * (1 - 0.7 * _shelter), fog = _shown[WeatherSlider::FOG] / 100;
    if (light->sun)
        light->sun->energy = static_cast<float>(light->sun_energy * (1 - 0.8 * overcast) + 2.4 * flash);
    light->moon.energy = static_cast<float>(light->moon_energy * (1 - 0.65 * overcast));
    Environment& environment = *light->environment;
    environment.ambient_energy = static_cast<float>(light->ambient_energy * (1 - 0.15 * overcast) + 1.4 * flash);
    environment.ambient = key.ambient_color.mixed({0.9, 0.93, 1}, 0.4 * flash);
    environment.lit_windows = static_cast<float>(std::max(light->lit_windows, 0.6 * smooth_step(0.05, 0.2, _gloom())));

    const double far_grey = (0.5 + 0.4 * fog) * smooth_step(0, 0.2, fog), open = 1 - 0.85 * _shelter;
    light->show({
        .top = key.top.mixed(grey(key.top, 0.85), overcast).mixed({0.85, 0.9, 1}, 0.6 * flash),
        .horizon = key.horizon.mixed(grey(key.horizon, 0.95), overcast).mixed({0.95, 0.97, 1}, 0.7 * flash),
        .air = key.fog.mixed(grey(key.fog, 1.05), far_grey).mixed({0.9, 0.93, 1}, 0.5 * flash),
        .overcast = overcast,
        .fog = 0.022 * fog * open,
        .veil = 0.3 * fog * fog * open,
    });

    SurfaceWeather& surfaces = tree().keep<SurfaceWeather>();
    surfaces.wet = static_cast<float>(_ground.wet);
    surfaces.snow = static_cast<float>(_ground.cover);
}

bool WeatherView::_is_sheltered() const
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return false;
    const Vector3 eye = camera->world_position();
    int roofs = 0;
    for (Vector3 aside : {Vector3{}, {1.5f, 0, 0}, {-1.5f, 0, 0}, {0, 0, 1.5f}, {0, 0, -1.5f}})
        roofs += static_cast<bool>(physics(*this).ray(eye + aside, eye + aside + UP * 40, 1));
    return roofs >= 3;
}

void WeatherView::_strike()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const double angle = _random.real(0, TAU), distance = _random.real(40, 160);
    const Vector3 foot = camera->world_position()
        + Vector3{static_cast<float>(std::cos(angle) * distance), -2, static_cast<float>(std::sin(angle) * distance)};
    add_lightning(*this, foot, _random);
    _flash = 1;
    call_after(0.14, [this] { _flash = 1; });
    _audio->thunder(distance);
}
