#include "game/core/environment/weather_kinds.h"

#include "math/scalar.h"

#include <algorithm>

const WeatherKindRow& weather_kind(WeatherKind kind)
{
    static constexpr WeatherKindRow KINDS[] = {
        {"Klar", "klar", "klar", {0, 0, 0, 0, 0, 0}, 0, {4, 6, 3, 3}},
        {"Regnet", "regnet", "regen", {55, 0, 25, 0, 33, 0}, 6, {3, 2, 4, 1.5}},
        {"Nebel", "nebel", "nebel", {0, 0, 100, 0, 5, 0}, 3, {1, 0.3, 3, 3}},
        {"Gewitter", "gewitter", "gewitter", {100, 50, 45, 0, 67, 30}, 8, {0.5, 1.5, 0.3, 0}},
        {"Schneit", "schneit", "schnee", {0, 0, 55, 100, 17, 0}, 6, {0, 0, 0.2, 3}},
    };
    static_assert(std::size(KINDS) == WEATHER_KINDS);
    return KINDS[clamp(static_cast<int>(kind), 0, WEATHER_KINDS - 1)];
}

WeatherKind kind_of(const WeatherSliders& sky)
{
    return sky[WeatherSlider::LIGHTNING] >= 10 && sky[WeatherSlider::RAIN] >= 30 ? WeatherKind::STORM
        : sky[WeatherSlider::SNOW] >= 20                                         ? WeatherKind::SNOW
        : sky[WeatherSlider::RAIN] >= 8                                          ? WeatherKind::RAIN
        : sky[WeatherSlider::FOG] >= 40                                          ? WeatherKind::FOG
                                                                                 : WeatherKind::CLEAR;
}

double least_clouds(const WeatherSliders& sky) { return weather_kind(kind_of(sky)).least_clouds; }

int weather_kind_named(std::string_view name)
{
    for (int kind = 0; kind < WEATHER_KINDS; ++kind)
        if (const WeatherKindRow& row = weather_kind(static_cast<WeatherKind>(kind));
            name == row.in_files || name == row.noun)
            return kind;
    return -1;
}

std::string weather_names()
{
    std::string names;
    for (int kind = 0; kind < WEATHER_KINDS; ++kind)
        names += (kind ? ", " : "") + std::string(weather_kind(static_cast<WeatherKind>(kind)).in_files);
    return names;
}

double sun_factor(double hour) { return 0.05 + 0.95 * smooth_step(7, 10, hour) * (1 - smooth_step(16, 19, hour)); }

void GroundWeather::pass(double seconds, const WeatherSliders& sky, double hour)
{
    constexpr double SNOWS_FULL = 1200, RAIN_MELTS = 600, SUN_MELTS = 10800; // seconds for all of it
    constexpr double RAIN_WETS = 120, PIN_WETS = 60, SUN_DRIES = 1800;
    const double rain = sky[WeatherSlider::RAIN] / 100, snow = sky[WeatherSlider::SNOW] / 100, sun = sun_factor(hour),
                 before = cover;

    if (cover_pin >= 0)
        cover = cover < cover_pin ? std::min(cover + seconds / SNOWS_FULL, cover_pin)
                                  : std::max(cover - seconds / RAIN_MELTS, cover_pin);
    else if (snow >= 0.05)
        cover = std::min(cover + seconds / SNOWS_FULL * snow, 1.0);
    else if (rain >= 0.05)
        cover = std::max(cover - seconds / RAIN_MELTS * rain, 0.0);
    else
        cover = std::max(cover - seconds / SUN_MELTS * sun, 0.0);

    if (wet_pin >= 0) {
        wet = move_toward(wet, wet_pin, seconds / PIN_WETS);
    } else if (rain >= 0.05) {
        const double aim = clamp(0.3 + 1.4 * rain, 0.0, 1.0);
        wet = move_toward(wet, std::max(aim, wet), seconds / RAIN_WETS);
    } else {
        wet = move_toward(wet, 0, seconds / SUN_DRIES * (0.3 + 0.7 * sun));
        if (cover_pin < 0 && cover < before && cover > 0.02) // what melts keeps the ground wet
            wet = std::max(wet, 0.5);
    }
}
