#pragma once

#include "base/random.h"
#include "game/core/environment/weather.h"

class CommandLine;
class Precipitation;
class WeatherAudio;

// The weather that a player sees and hears. It works on the light that the day has just written, so its changes never
// pile up, and leaves it alone when there is nothing to change.
class WeatherView : public Node {
public:
    explicit WeatherView(DayCycle& day);

    void follow(const Weather::State& told, const Weather::State& before);
    Weather::State now() const;
    // From now on the server is not heard, and the ground grows wet or white within seconds: for pictures and tests.
    void show(const Weather::State& state); // as weather changes
    void show_at_once(const Weather::State& state);
    void show_at_once(const CommandLine& line); // --weather=Schneit --weather-cover=0.5
    void hold_flash(double brightness);         // for a picture; no other one comes

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    void _write();
    void _strike();
    bool _is_sheltered() const;
    bool _has_weather() const; // any slider is up
    double _gloom() const;     // of what falls and floats
    double _overcast() const;
    double _wind() const;

    DayCycle& _day;
    Precipitation* _precipitation = nullptr;
    WeatherAudio* _audio = nullptr;
    Random _random;

    Weather::State _told;
    bool _is_test = false;
    WeatherSliders _shown{};
    double _clouds = 3;
    GroundWeather _ground;
    double _gust = 0, _gust_aim = 0, _gust_left = 0;
    double _flash = 0, _held_flash = 0, _next_strike = 4;
    double _shelter = 0, _shelter_aim = 0, _shelter_left = 0;
    bool _was_active = false;
};
