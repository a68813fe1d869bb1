#pragma once

#include "game/core/environment/weather_kinds.h"
#include "scene/node.h"

class DayCycle;
class WeatherView;

// The weather of a map. The server decides and lets the ground grow wet or white; clients show it (WeatherView).
class Weather : public Node {
public:
    Weather();

    struct State {
        float clouds = 3; // tenths of the sky
        float cover = 0, wet = 0;
        WeatherSliders sky{};
        bool operator==(const State&) const = default;

        double wind_setting() const; // 0 to 150, gusts by half
        bool storm_setting() const;
    };
    const State& state() const { return _state; } // as the server told it last

    // Server, for whoever directs the weather
    void server_apply(const WeatherSliders& sky, double clouds, double wet_pin = -1, double cover_pin = -1);
    void set_server_state(double cover, double wet);
    void set_server_tempo(double tempo); // how much faster than real time the ground changes
    const GroundWeather& ground() const { return _ground; }

    void stand_still() { _stands_still = true; } // underground: nothing changes, nothing is shown

    WeatherView* view() const { return _view; } // nothing without a display

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _tell();

    State _state;
    GroundWeather _ground;
    double _tempo = 1, _tell_left = 0;
    bool _stands_still = false;
    WeatherView* _view = nullptr;
};
