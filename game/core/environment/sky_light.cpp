#include "game/core/environment/sky_light.h"

#include "game/core/environment/sky_program.h"
#include "math/scalar.h"
#include "models/material.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/device.h"
#include "system/display.h"

#include <cmath>

namespace {

constexpr Color NIGHT_AIR{0.2, 0.235, 0.33}, NIGHT_GLOW{0.24, 0.17, 0.12};
constexpr double MOON_RADIUS = 0.016, MOON_PICTURE_WIDTH = 2048;
constexpr Color PLANET_COLORS[]
    = {{0.9, 0.85, 0.8}, {1.0, 0.97, 0.88}, {1.0, 0.55, 0.4}, {1.0, 0.93, 0.8}, {1.0, 0.88, 0.6}};

struct Linear {
    double r, g, b;
};
double linear(double v) { return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4); }

// The table's colours were chosen by eye. Taken as light they lose all but their red at dusk and drown at night, so the
// lower the sun, the more of the written colour stays, and the twilight is a little greyer.
Linear sky_color(Color c, double darkness, double elevation)
{
    const double dusk = 1 - clamp(elevation / 30, 0.0, 1.0), twilight = dusk * (1 - 0.6 * darkness);
    const double l[] = {linear(c.r), linear(c.g), linear(c.b)}, written[] = {c.r, c.g, c.b};
    const double grey = 0.2126 * l[0] + 0.7152 * l[1] + 0.0722 * l[2];
    const double written_grey = 0.3 * c.r + 0.59 * c.g + 0.11 * c.b;
    double out[3];
    for (int i = 0; i < 3; ++i) {
        const double day = mix(l[i], written[i] * written[i] * 0.75 + 0.5 * grey, dusk);
        out[i] = mix(day, 0.45 * mix(written[i], written_grey, 0.45 * twilight), darkness);
    }
    const double red = 0.3 * twilight * std::max(out[0] - out[1], 0.0); // dusk glows, it doesn't bleed
    return {out[0], out[1] + red, out[2] + 0.6 * red};
}

void set(Material& material, const char* name, Vector3 v, double w = 0)
{
    material.set(name, v.x, v.y, v.z, static_cast<float>(w));
}
void set(Material& material, const char* name, Linear c, double strength = 1)
{
    material.set(name, static_cast<float>(c.r * strength), static_cast<float>(c.g * strength),
        static_cast<float>(c.b * strength));
}
void set(Material& material, const char* name, double x, double y, double z, double w = 0)
{
    material.set(name, static_cast<float>(x), static_cast<float>(y), static_cast<float>(z), static_cast<float>(w));
}

} // namespace

void add_daylight(Node& map)
{
    if (!map.child("Sun"))
        map.add<DirectionalLight>("Sun");
    if (!map.child("WorldEnvironment"))
        map.add<Environment>().fog_density = 0.03f; // the settings leave a twentieth of it
}

SkyLight::SkyLight() : Node("SkyLight"), moon(add<DirectionalLight>("Moon"))
{
    moon.color = {0.55, 0.65, 1.0};
    moon.has_shadow = false;
    moon.highlights = 0;
}

void SkyLight::enter_world()
{
    if (environment && !sky) {
        sky = make_sky_material();
        environment->sky = sky;
        _own_fog = environment->fog_density;
        environment->fog_height = 10;
    }
}

void SkyLight::set_fog(double density, double overcast)
{
    // The settings thin the map's own haze only. By night meadows steam.
    const double thinned = std::max<double>(tree().keep<RenderSettings>().fog_factor, 0.01);
    environment->fog_density = static_cast<float>(_own_fog + std::max(density, 0.004 * key.darkness) / thinned);
    const Color sun = key.sun_color.darkened(1 - std::min(sun_energy, 1.0) * (1 - overcast) * (0.35 + 20 * density));
    environment->fog_glow = sun.mixed(NIGHT_GLOW, key.darkness);
}

Vector3 SkyLight::sun_position(double hour, double elevation_degrees)
{
    const double turn = radians((hour - 12) * 15), height = radians(elevation_degrees);
    return normalized({static_cast<float>(-std::sin(turn) * std::cos(height)), static_cast<float>(std::sin(height)),
        static_cast<float>(std::cos(turn) * std::cos(height))});
}

void SkyLight::turn_light(DirectionalLight& light, Vector3 towards_its_source)
{
    const bool is_steep = std::fabs(towards_its_source.y) > 0.99f;
    light.rotation = Transform::looking({}, -towards_its_source, is_steep ? Vector3{1, 0, 0} : UP).rotation();
}

Color SkyLight::mirrored(Color horizon)
{
    const double red = std::max<double>(horizon.r - horizon.g, 0);
    return {horizon.r - 0.2 * red, horizon.g + 0.15 * red, horizon.b + 0.15 * red};
}

void SkyLight::apply(const SkyMoment& moment)
{
    key = blend_sky(moment.hour);
    double elevation = key.sun_elevation;
    Vector3 direction = sun_position(moment.hour, elevation);
    sun_energy = key.sun_energy;
    if (moment.season > 0) {
        const double real = degrees(std::asin(clamp<double>(bodies.sun.y, -1, 1)));
        elevation = mix(elevation, real, moment.season);
        const Vector3 between = normalized(mix(direction, bodies.sun, static_cast<float>(moment.season)));
        if (!(between == Vector3{})) // the two suns never stand exactly opposite for long
            direction = between;
        const double low = clamp(0.5 + 0.5 * std::sin(radians(std::max(real, 0.0))) / 0.788, 0.55, 1.0);
        sun_energy *= mix(1, low, moment.season);
    }

    const bool is_mobile = tree().keep<Device>().is_mobile;
    if (sun) {
        sun->is_shown = sun_energy > 0.01;
        sun->color = key.sun_color;
        sun->energy = static_cast<float>(sun_energy);
        turn_light(*sun, direction);
    }
    moon_energy = key.moon_energy * mix(0.3, 1, bodies.moon_illumination) * smooth_step(-0.05, 0.12, bodies.moon.y)
        * (is_mobile ? 1 : 0.75);
    moon.is_shown = moon_energy > 0.01 && bodies.moon.y > -0.05f;
    moon.energy = static_cast<float>(moon_energy);
    turn_light(moon, bodies.moon);

    if (environment) {
        const double dark = 1 - clamp(sun_energy / 0.45, 0.0, 1.0);
        environment->ambient = key.ambient_color;
        // A low sun leaves the ground to the sky, which is still bright: else dusk would be darker than the night.
        // So does the one of a winter's noon.
        const double dusk = smooth_step(0, 0.3, key.sun_energy)
            * std::max(1 - smooth_step(0.8, 1, key.sun_energy), 0.8 * (1 - smooth_step(12, 45, elevation)));
        const double twilight = smooth_step(0, 0.3, key.sun_energy) * (1 - smooth_step(3, 16, elevation));
        ambient_energy = key.ambient_energy * mix(1, is_mobile ? 1.4 : 0.7, dark) * (1 + 1.1 * dusk + 1.1 * twilight)
            * (1 + 0.7 * key.darkness); // people fight between the lamps, too
        environment->ambient_energy = static_cast<float>(ambient_energy);
        environment->fog = air = key.fog.mixed(NIGHT_AIR, key.darkness);
        set_fog(0, 0);
        environment->sky_top = key.top; // for what mirrors the sky
        environment->sky_horizon = mirrored(key.horizon);
        environment->night = environment->lit_windows = static_cast<float>(key.darkness);
    }
    if (sky)
        _apply_sky(moment, direction, elevation);
}

void SkyLight::_apply_sky(const SkyMoment& moment, Vector3 sun_direction, double elevation)
{
    const double darkness = key.darkness, lit = bodies.moon_illumination;
    _elevation = elevation;
    const double milky_way
        = darkness * smooth_step(0.5, 1, darkness); // in the red of dusk it would be a shaft of light
    _strengths = {clamp((elevation + 6) / 8, 0.0, 1.0), smooth_step(-0.03, 0.04, bodies.moon.y), lit * lit * darkness,
        darkness, milky_way * (1 - 0.75 * lit * smooth_step(0, 0.5, bodies.moon.y)), clamp(darkness * 2.2, 0.0, 1.0)};
    _cloud_cover = moment.cloud_cover;
    _cloud_time = moment.cloud_time;
    set(*sky, "sun_dir", sun_direction);
    set(*sky, "sun_color", sky_color(key.sun_color, darkness, elevation));
    set(*sky, "moon_dir", bodies.moon);
    set(*sky, "real_sun_dir", bodies.sun);
    apply_weather(key.top, key.horizon, 0);
    set(*sky, "sky_x", bodies.axis_x);
    set(*sky, "sky_y", bodies.axis_y);
    set(*sky, "sky_z", bodies.axis_z);
    set(*sky, "comet_dir", bodies.comet);
    set(*sky, "comet_tail_dir", bodies.comet_tail);
    set(*sky, "comet", 0.0015, radians(NightSky::COMET_TAIL_DEG), 0.05, 0.045);
    set(*sky, "comet_more", moment.has_comet ? mix(0.1, 1, darkness) : 0, 0.55, radians(14));

    // What isn't in the sky isn't computed: on weak machines that is half of its price.
    sky->switches = _strengths.stars > 0 ? "STARS" : "";
    if (_strengths.moon > 0)
        sky->switches += " MOON";
    if (moment.has_comet)
        sky->switches += " COMET";

    std::vector<float> directions, colors;
    for (std::size_t i = 0; i < bodies.planets.size(); ++i) {
        const auto& [direction, brightness] = bodies.planets[i];
        const Color c = PLANET_COLORS[i];
        for (float number : {direction.x, direction.y, direction.z, static_cast<float>(brightness)})
            directions.push_back(number);
        for (float number : {c.r, c.g, c.b, 0.0f})
            colors.push_back(number);
    }
    sky->set("planet_dir", std::move(directions));
    sky->set("planet_color", std::move(colors));
}

void SkyLight::apply_weather(Color top, Color horizon, double overcast, double fog)
{
    if (!sky)
        return;
    const double clear = 1 - overcast;
    set(*sky, "top_color", sky_color(top, key.darkness, _elevation));
    set(*sky, "horizon_color", sky_color(horizon, key.darkness, _elevation));
    set(*sky, "ground_color", sky_color(horizon, key.darkness, _elevation), 0.12);
    const double dusk = smooth_step(0.05, 0.35, horizon.r - horizon.b);
    set(*sky, "sun_amount", _strengths.sun * clear, key.darkness, dusk); // clouds hide stars, but make no day
    set(*sky, "moon", MOON_RADIUS, _strengths.moon * clear, _strengths.moon_glow * clear, _moon_level());
    set(*sky, "night", _strengths.stars * clear, _strengths.milky_way * clear, 0, _strengths.planets * clear);
    set(*sky, "clouds", _cloud_cover, _cloud_time, overcast * overcast, 0.22);
    set(*sky, "veil", fog, 0, 0);
    const double lamps = key.darkness * (1 + 0.6 * overcast); // clouds throw the town's light back
    set(*sky, "town", 0.16 * lamps, 0.085 * lamps, 0.036 * lamps, 0.03 * key.darkness);
}

// The moon's pictures are read at the size in which they appear.
double SkyLight::_moon_level() const
{
    const Camera* camera = current_camera(tree());
    const double view = radians(camera ? camera->field_of_view : 75), height = tree().keep<Display>().height;
    const double radius = MOON_RADIUS / (2 * std::tan(view / 2) / height);
    return std::max(std::log2(MOON_PICTURE_WIDTH / TAU / radius), 0.0);
}
