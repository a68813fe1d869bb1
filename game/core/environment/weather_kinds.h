#pragma once

#include <array>
#include <iterator>
#include <string>
#include <string_view>

enum class WeatherKind { CLEAR, RAIN, FOG, STORM, SNOW, LAST = SNOW };
inline constexpr int WEATHER_KINDS = static_cast<int>(WeatherKind::LAST) + 1;

struct WeatherSlider {
    enum Index { RAIN, LIGHTNING, FOG, SNOW, WIND, GUST, COUNT };
};
inline constexpr const char* SLIDER_KEYS[] = {"regen", "blitze", "nebel", "schnee", "wind", "boeen"}; // in files
static_assert(std::size(SLIDER_KEYS) == WeatherSlider::COUNT);

// How much of each, 0 to 100. Rain 100 is 20 mm an hour.
using WeatherSliders = std::array<float, WeatherSlider::COUNT>;

struct WeatherKindRow {
    const char* name;
    const char* in_files; // "schneit"
    const char* noun;     // "schnee", in files as well
    WeatherSliders preset;
    double least_clouds; // tenths of the sky
    double weights[4];   // how often it comes in spring, summer, autumn and winter
};
const WeatherKindRow& weather_kind(WeatherKind kind);
WeatherKind kind_of(const WeatherSliders& sky);
double least_clouds(const WeatherSliders& sky); // nothing falls from a blue sky
int weather_kind_named(std::string_view name);  // "regen", "schneit"; -1: no such weather
std::string weather_names();                    // "klar, regnet, ..."

inline constexpr double RAIN_MM_FULL = 20;

// What lies on the ground, and how it comes and goes.
struct GroundWeather {
    double cover = 0, wet = 0;           // of snow, of water: 0 to 1
    double cover_pin = -1, wet_pin = -1; // where a director holds them; below 0: free

    void pass(double seconds, const WeatherSliders& sky, double hour);
};

// How strongly the sun dries and melts: little by night.
double sun_factor(double hour);
