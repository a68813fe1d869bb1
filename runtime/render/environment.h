#pragma once

#include "math/vector2.h"
#include "math/vector3.h"
#include "models/material.h"
#include "render/view_of.h"
#include "scene/group.h"
#include "scene/node.h"

// Sky, air and the look of the whole picture. The last one in the world counts.
class Environment : public Node {
public:
    explicit Environment(std::string name = "WorldEnvironment");

    enum Background { SKY, COLOR, TRANSPARENT };
    Background background = SKY;
    Color background_color = BLACK;

    // Without a hook the sky is a gradient with sun, clouds and stars. Surfaces mirror these three colours in any case.
    Color sky_top{0.2, 0.4, 0.82}, sky_horizon{0.66, 0.76, 0.9}, ground{0.3, 0.32, 0.33};
    float clouds = 0.3f; // 0 to 1
    float night = 0;     // 0 to 1: stars, lamps
    float lit_windows = 0;
    // A sky of one's own: "vec4 sky(vec3 direction)", linear, in `hook->surface`, with values and pictures as in any
    // material. With a switch "FINE" in it what is as small as a star, too: "vec3 fine_sky(vec3 direction, float
    // through)"; the alpha of sky() tells how much of that comes through clouds and fog.
    Shared<Material> sky;

    // From above, a metre a pixel: how much of the sky each place of the ground sees between houses and crowns.
    Shared<Texture> open_sky;
    Rect open_sky_area; // x and z; as wide as long

    Color ambient{0.6, 0.67, 0.8};
    float ambient_energy = 0.55f;

    // Then ambient light, fog and the sky's colours are amounts of light, as are sun and moon: see Daylight.
    bool is_outdoors = false;
    Vector3 to_sun{0, 1, 0}; // also when it is down
    float overcast = 0;      // 0 to 1: light comes from everywhere

    bool has_fog = true;
    Color fog{0.7, 0.78, 0.9};
    float fog_density = 0.0011f; // per metre
    float fog_height = 0;        // where only half of it is left; 0: as thick everywhere
    Color fog_glow = BLACK;      // added to it towards sun, moon or town
    bool fog_covers_sky = false;

    float exposure = 0.8f;
    bool has_glow = true;
    float glow = 0.1f, glow_above = 1;

    bool is_of(const OffscreenView* view) { return _view(*this) == view; }

private:
    ViewOf _view;
};

inline const Group<Environment> ENVIRONMENTS{"environments"};

// What surfaces everywhere react to; hooks read weather_wet(), weather_snow(), weather_wind(), track_time().
// tree().keep<SurfaceWeather>()
struct SurfaceWeather {
    float wet = 0, snow = 0, wind = 0;
    float track_time = 0;
};
