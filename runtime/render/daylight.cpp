#include "render/daylight.h"

#include "math/scalar.h"
#include "render/environment.h"
#include "render/light.h"

#include <algorithm>
#include <cmath>

static double luma(Color c) { return 0.3 * c.r + 0.6 * c.g + 0.1 * c.b; }

static Color greyer(Color c, double share)
{
    const double grey = luma(c);
    return c.mixed({grey, grey, grey}, share);
}

static Vector3 raised(Color c, float power)
{
    return {
        std::pow(std::max(c.r, 0.f), power), std::pow(std::max(c.g, 0.f), power), std::pow(std::max(c.b, 0.f), power)};
}

Vector3 light_behind(Vector3 seen, float exposure)
{
    auto unfilm = [exposure](float y) {
        const float a = 2.51f - 2.43f * y, b = 0.03f - 0.59f * y;
        return (std::sqrt(b * b + 0.56f * a * y) - b) / (2 * a) / exposure;
    };
    return {unfilm(seen.x), unfilm(seen.y), unfilm(seen.z)};
}

Daylight::Daylight(const Environment& air) : _air(air), _height(degrees(std::asin(clamp(air.to_sun.y, -1.f, 1.f))))
{
    // By day blue stays deep and clouds white, at dusk all colours show, at night one sees little but blue. Closed
    // clouds seem brighter than they are, and less alike.
    const double dark = air.night, clouds = air.overcast, high = smooth_step(3, 16, _height);
    const double clear = mix(mix(1.4, 1.9, high), 1.25, dark), closed = mix(mix(1.9, 2.9, high), 1.3, dark);
    contrast = static_cast<float>(mix(clear, closed, clouds));
    const double dusk = smooth_step(0.1, 0.6, dark) * (1 - smooth_step(0.8, 1, dark)); // all light left is in the sky
    const double glow = clamp(0.42 / std::max(luma(air.sky_horizon), 0.01), 1.0, 2.6);
    const float bright = static_cast<float>(mix(1, glow, dusk * (1 - clouds)) / (1 - 0.4 * clouds * clouds));
    const Vector3 golden = mix(Vector3{1, 1.07f, 0.98f}, Vector3{1, 1, 1}, static_cast<float>(high));
    const Vector3 by_day = mix(golden, Vector3{0.955f, 1, 1.05f}, air.overcast) * bright;
    exposure = mix(by_day, Vector3{0.75f, 0.95f, 1.35f}, air.night * (1 - 0.5f * float(dusk)));
}

Vector3 Daylight::developed(Color light) const
{
    Color exposed{light.r * exposure.x, light.g * exposure.y, light.b * exposure.z};
    const float lilac = std::max(std::min(exposed.r, exposed.b)
            + 0.3f * (1 - 0.6f * _air.night) * std::max(exposed.b - exposed.r, 0.f) - exposed.g,
        0.f);
    exposed.r -= 0.4f * lilac;
    exposed.g += 0.4f * lilac;
    Vector3 seen = raised(exposed, contrast);
    seen *= std::min(0.9f / std::max({seen.x, seen.y, seen.z, 0.01f}), 1.f); // the brightest keeps its colour
    return light_behind(seen, _air.exposure);
}

Daylight::Lights Daylight::lights(const DirectionalLight* sun, const DirectionalLight* moon, float snow) const
{
    Lights seen;
    const double dark = _air.night, clouds = _air.overcast, sunshine = sun ? sun->energy : 0;
    const double dazzling = snow * (1 - dark);

    // A low sun leaves the ground to the sky, which is still bright: else dusk would be darker than the night.
    const double direct = sunshine * (3.1 - 2 * smooth_step(6, 32, _height)) * smooth_step(-3, 1, _height);
    // Through clouds and fog it comes from everywhere: shadows lose their edges, the ground stays as bright.
    const double scattered = direct * 0.5 * smooth_step(0.25, 0.8, clouds);
    if (sun)
        seen.sun = raised(sun->color, 1.5f)
            * static_cast<float>((direct - scattered) * (1 + 0.7 * clouds) * (1 - 0.48 * dazzling));

    // People fight between the lamps, too.
    const double used_to = 1.25 + 4.6 * (1 - smooth_step(0, 42, _height)) + 15.5 * (1 - smooth_step(-6, 5, _height));
    const double late = (1 - smooth_step(-6, 10, _height)) * (1 - 0.75 * dark);
    const double energy = std::min(_air.ambient_energy * used_to, 1.9 - 0.25 * dark) * (1 + clouds * (0.5 + 0.8 * late))
            * (1 - dark * std::max(0.25 * snow, 0.05 * clouds))
        + 2.5 * std::max(_air.ambient_energy - 0.6, 0.0) // lightning
        + 3.6 * clamp<double>(_air.to_sun.y, 0.3, 1) * std::min(scattered, 0.6 * sunshine);
    const double grey = 0.7 * clouds * smooth_step(-6, 10, _height); // white light keeps wet colours rich
    Color ambient = greyer(_air.ambient, 0.3 * dark).mixed({0.75, 0.73, 0.69}, grey);
    ambient.g += static_cast<float>(0.13 * dark) * std::max(ambient.b - ambient.r, 0.f); // else roads would be lilac
    seen.ambient = Vector3{ambient.r, ambient.g, ambient.b}
        * static_cast<float>(energy * (1 - 0.3 * dazzling) * (1 + dark * (0.3 + 0.05 * clouds)));

    // Without sun and moon the horizon's last light gives trunks, crowns and walls a bright side.
    const double moonshine = moon ? 2.4 * moon->energy * (1 - smooth_step(-7, -3, _height)) : 0;
    const double afterglow = mix(0.08, 0.42, smooth_step(-12, -6, _height)) * (1 - smooth_step(-3, 2, _height))
        * (1 - smooth_step(0.1, 0.5, moonshine));
    const double both = std::max(moonshine, afterglow);
    const bool is_moon = moonshine > afterglow;
    seen.to_night = is_moon ? -normalized(moon->world().forward()) : normalized({_air.to_sun.x, 0.35f, _air.to_sun.z});
    seen.night = raised(is_moon ? greyer(moon->color, 0.45) : Color{1, 0.86, 0.77}, 1.5f)
        * static_cast<float>((1 - 0.5 * snow) * mix(both, 0.2 * smooth_step(0, 0.1, both) + 0.6 * both, clouds));
    return seen;
}
