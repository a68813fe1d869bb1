#include "game/core/environment/weather.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather_view.h"
#include "math/scalar.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

Weather::Weather() : Node("Weather")
{
    static const Fields<State> STATE = {
        {":clouds", &State::clouds},
        {":cover", &State::cover},
        {":wet", &State::wet},
        {":sky", &State::sky},
    };
    sync(_state, STATE, {}, [this](const State& before) {
        if (_view)
            _view->follow(_state, before);
    });
}

void Weather::enter_world()
{
    DayCycle* day = parent() ? parent()->child<DayCycle>("DayCycle") : nullptr;
    if (has_display() && day && !_view && !_stands_still)
        _view = &add<WeatherView>(*day);
}

void Weather::frame(double seconds)
{
    if (has_display() || !is_server() || _stands_still)
        return;
    const DayCycle* day = parent()->child<DayCycle>("DayCycle");
    _ground.pass(seconds * _tempo, _state.sky, day ? day->clock_hour() : 12);
    if ((_tell_left -= seconds) <= 0) {
        _tell_left = 10;
        _tell();
    }
}

// The ground changes all the time; clients follow it smoothly from one telling to the next.
void Weather::_tell()
{
    _state.cover = static_cast<float>(_ground.cover);
    _state.wet = static_cast<float>(_ground.wet);
}

void Weather::server_apply(const WeatherSliders& sky, double clouds, double wet_pin, double cover_pin)
{
    if (!is_server())
        return;
    _ground.wet_pin = wet_pin < 0 ? -1 : clamp(wet_pin, 0.0, 1.0);
    _ground.cover_pin = cover_pin < 0 ? -1 : clamp(cover_pin, 0.0, 1.0);
    const State before = _state;
    for (std::size_t i = 0; i < sky.size(); ++i)
        _state.sky[i] = clamp(sky[i], 0.0f, 100.0f);
    _state.clouds = static_cast<float>(clamp(clouds, 0.0, 10.0));
    if (!(before == _state))
        _tell();
}

void Weather::set_server_state(double cover, double wet)
{
    if (!is_server())
        return;
    _ground.cover = clamp(cover, 0.0, 1.0);
    _ground.wet = clamp(wet, 0.0, 1.0);
    _tell();
}

void Weather::set_server_tempo(double tempo) { _tempo = clamp(tempo, 1.0, 600.0); }

double Weather::State::wind_setting() const { return sky[WeatherSlider::WIND] + sky[WeatherSlider::GUST] / 2; }

bool Weather::State::storm_setting() const
{
    return sky[WeatherSlider::LIGHTNING] > 0 || (wind_setting() >= 50 && sky[WeatherSlider::RAIN] >= 30);
}
