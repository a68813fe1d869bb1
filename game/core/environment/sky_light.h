#pragma once

#include "base/shared.h"
#include "game/core/environment/moon_disc.h"
#include "game/core/environment/night_sky.h"
#include "game/core/environment/sky_keys.h"
#include "scene/handle.h"
#include "scene/node.h"
#include "scene/task.h"

class DirectionalLight;
class Environment;
struct Material;

// What the sky of this moment is made from.
struct SkyMoment {
    double hour = 12; // of the table
    double season = 0;
    double cloud_cover = 0.3, cloud_time = 0;
    bool has_comet = false;
};

// Turns the time of day into light: the map's sun and environment, an own moon, and the sky's picture. Only on machines
// with a display. Weather changes what stands here afterwards, until the next time.
class SkyLight : public Node {
public:
    SkyLight();

    void look_up(double unix) { bodies = NightSky::at(unix); }
    void apply(const SkyMoment& moment);

    NightSky bodies;
    SkyKey key;            // as applied last
    double sun_energy = 1; // with the season's part
    double moon_energy = 0, ambient_energy = 0, lit_windows = 0;

    Handle<DirectionalLight> sun; // any of these may be missing on a map
    DirectionalLight& moon;
    Handle<Environment> environment;
    Shared<Material> sky;

    // Amounts of light, as in the table.
    struct Look {
        Color top, horizon, air; // air: what far things fade into
        double overcast = 0;     // takes sun and stars away
        double fog = 0;          // on top of the map's own and the night's, per metre
        double veil = 0;         // of fog before the sky, straight up
    };
    void show(const Look& look); // over what was applied last

    static Vector3 sun_position(double hour, double elevation_degrees);
    static void turn_light(DirectionalLight& light, Vector3 towards_its_source);

private:
    void enter_world() override;
    void _apply_sky(const SkyMoment& moment, Vector3 sun_direction);
    void _show_air(const Look& look);
    Task<> _read_moon();
    void _show_moon();
    MoonDisc _moon_disc;
    double _moon_level = 0;
    double _elevation = 0;
    struct Strengths {
        double sun = 0, moon = 0, moon_glow = 0, stars = 0, milky_way = 0, planets = 0;
    } _strengths;
    double _cloud_cover = 0, _cloud_time = 0;
    double _own_fog = 0; // of the map
};

// A map's own "Sun" and "WorldEnvironment", which the sky then drives. The settings leave a twentieth of the fog.
void add_daylight(Node& map, float fog = 0.03f);
