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
#include "system/workers.h"

#include <cmath>

namespace {

constexpr Color NIGHT_GLOW{0.24, 0.17, 0.12};
constexpr double MOON_RADIUS = 0.016;
constexpr Color PLANET_COLORS[]
    = {{0.9, 0.85, 0.8}, {1.0, 0.97, 0.88}, {1.0, 0.55, 0.4}, {1.0, 0.93, 0.8}, {1.0, 0.88, 0.6}};

void set(Material& material, const char* name, Vector3 v, double w = 0)
{
    material.set(name, v.x, v.y, v.z, static_cast<float>(w));
}
void set(Material& material, const char* name, Color c, float strength = 1)
{
    material.set(name, c.r * strength, c.g * strength, c.b * strength);
}
void set(Material& material, const char* name, double x, double y, double z, double w = 0)
{
    material.set(name, static_cast<float>(x), static_cast<float>(y), static_cast<float>(z), static_cast<float>(w));
}

} // namespace

void add_daylight(Node& map, float fog)
{
    if (!map.child("Sun"))
        map.add<DirectionalLight>("Sun");
    if (!map.child("WorldEnvironment"))
        map.add<Environment>().fog_density = fog;
}

SkyLight::SkyLight() : Node("SkyLight"), moon(add<DirectionalLight>("Moon"))
{
    moon.color = {0.55, 0.65, 1};
    moon.is_moon = true;
    moon.has_shadow = false;
    moon.highlights = 0;
}

void SkyLight::enter_world()
{
    if (environment && !sky) {
        sky = make_sky_material();
        environment->sky = sky;
        environment->is_outdoors = true;
        _own_fog = environment->fog_density;
        environment->fog_height = 10;
        _read_moon();
    }
}

Task<> SkyLight::_read_moon()
{
    Task<std::vector<MoonDisc::Spot>> reading = Workers::of(*this).run(MoonDisc::read);
    _moon_disc.spots = co_await reading;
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
    _elevation = elevation;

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
        environment->to_sun = direction;
        environment->ambient = key.ambient_color;
        ambient_energy = key.ambient_energy * mix(1, is_mobile ? 1.4 : 0.7, dark);
        environment->ambient_energy = static_cast<float>(ambient_energy);
        environment->night = static_cast<float>(key.darkness);
        lit_windows = 1 - smooth_step(-4, 4, elevation);
        environment->lit_windows = static_cast<float>(lit_windows);
        // Lit windows are seen from afar; snow below lamps would be dazzling.
        const double halo = key.darkness * (1 - tree().keep<SurfaceWeather>().snow);
        environment->glow = static_cast<float>(mix(0.1, 0.2 + 0.25 * tree().keep<SurfaceWeather>().wet, halo));
        environment->glow_above = static_cast<float>(mix(1, 0.7, halo));
    }
    if (sky)
        _apply_sky(moment, direction);
    show({key.top, key.horizon, key.fog});
}

void SkyLight::_apply_sky(const SkyMoment& moment, Vector3 sun_direction)
{
    const double darkness = key.darkness, lit = bodies.moon_illumination;
    _strengths = {clamp((_elevation + 6) / 8, 0.0, 1.0), smooth_step(-0.03, 0.04, bodies.moon.y), lit * lit * darkness,
        darkness, darkness * (1 - 0.75 * lit * smooth_step(0, 0.5, bodies.moon.y)), clamp(darkness * 2.2, 0.0, 1.0)};
    _cloud_cover = moment.cloud_cover;
    _cloud_time = moment.cloud_time;
    set(*sky, "sun_dir", sun_direction);
    set(*sky, "sun_color", key.sun_color);
    set(*sky, "moon_dir", bodies.moon);
    set(*sky, "sky_x", bodies.axis_x);
    set(*sky, "sky_y", bodies.axis_y);
    set(*sky, "sky_z", bodies.axis_z);
    set(*sky, "comet_dir", bodies.comet);
    set(*sky, "comet_tail_dir", bodies.comet_tail);
    set(*sky, "comet", 0.0015, radians(NightSky::COMET_TAIL_DEG), 0.05, 0.045);
    set(*sky, "comet_more", moment.has_comet ? mix(0.1, 1, darkness) : 0, 0.55, radians(14));

    // What isn't in the sky isn't computed: on weak machines that is half of its price.
    sky->switches = _strengths.stars > 0 ? "STARS" : "";
    if (_strengths.moon > 0 && !_moon_disc.spots.empty()) {
        sky->switches += " MOON";
        _show_moon();
    }
    if (moment.has_comet)
        sky->switches += " COMET";
    if (!sky->switches.empty())
        sky->switches += " FINE";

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

void SkyLight::show(const Look& look)
{
    if (environment)
        _show_air(look);
    if (!sky)
        return;
    const double clear = 1 - look.overcast;
    set(*sky, "top_color", look.top);
    set(*sky, "horizon_color", look.horizon);
    set(*sky, "ground_color", look.horizon, 0.12f);
    set(*sky, "sun_amount", _strengths.sun * clear, 0, 0);
    set(*sky, "moon", _strengths.moon * clear, _strengths.moon_glow * clear, _moon_level);
    set(*sky, "night", _strengths.stars * clear, _strengths.milky_way * clear, _strengths.planets * clear);
    set(*sky, "clouds", _cloud_cover, _cloud_time, look.overcast * look.overcast, 0.22);
    set(*sky, "veil", look.veil, 0, 0);
}

void SkyLight::_show_air(const Look& look)
{
    environment->fog = look.air;
    environment->sky_top = look.top; // for what mirrors the sky
    environment->sky_horizon = look.horizon.mixed(look.top, 0.2);
    environment->overcast = static_cast<float>(look.overcast);
    // The settings thin the map's own haze only.
    const double thinned = std::max<double>(tree().keep<RenderSettings>().fog_factor, 0.01);
    environment->fog_density = static_cast<float>(_own_fog + look.fog / thinned);
    const double shine = std::min(sun_energy, 1.0) * (1 - look.overcast) * (0.35 + 20 * look.fog);
    environment->fog_glow = key.sun_color.darkened(1 - shine).mixed(NIGHT_GLOW, key.darkness);
}

void SkyLight::_show_moon()
{
    const Vector3 to_us = -bodies.moon, pole = bodies.axis_z * 0.9175f - bodies.axis_y * 0.3978f;
    const Vector3 north = normalized(pole - to_us * dot(pole, to_us)), east = cross(bodies.moon, north);
    sky->set("moon_tex", _moon_disc.lit_from({dot(bodies.sun, to_us), dot(bodies.sun, east), dot(bodies.sun, north)}));
    constexpr float WIDTH = static_cast<float>(2 * MOON_RADIUS / MoonDisc::DISC);
    set(*sky, "moon_east", east / WIDTH);
    set(*sky, "moon_north", north / WIDTH);
    // Its picture is read at the size in which it appears.
    const Camera* camera = current_camera(tree());
    const double view = radians(camera ? camera->field_of_view : 75), height = tree().keep<Display>().height;
    _moon_level = std::max(std::log2(MoonDisc::SIZE * 2 * std::tan(view / 2) / height / WIDTH), 0.0);
}
