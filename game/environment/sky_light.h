#pragma once

#include "base/shared.h"
#include "game/environment/night_sky.h"
#include "game/environment/sky_keys.h"
#include "scene/handle.h"
#include "scene/node.h"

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

    Handle<DirectionalLight> sun; // any of these may be missing on a map
    DirectionalLight& moon;
    Handle<Environment> environment;
    Shared<Material> sky;

    static Vector3 sun_position(double hour, double elevation_degrees);
    static void turn_light(DirectionalLight& light, Vector3 towards_its_source);

private:
    void enter_world() override;
    void _apply_sky(const SkyMoment& moment, Vector3 sun_direction, double elevation);
    double _moon_level() const;
};

// A map's own "Sun" and "WorldEnvironment", which the sky then drives.
void add_daylight(Node& map);
