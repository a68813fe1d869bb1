#pragma once

#include "base/color.h"
#include "math/box3.h"
#include "render/view_of.h"
#include "scene/group.h"
#include "scene/node3d.h"

class Light : public Node3D {
public:
    explicit Light(std::string name = "");

    Color color = WHITE;
    float energy = 1;
    unsigned layers = ~0u; // it lights only what is on one of these

private:
    friend class LightList;
    ViewOf _view;
};

// Shines along its -z, from everywhere. The first one with a shadow is the sun; a second one (the moon) never has any.
class DirectionalLight : public Light {
public:
    using Light::Light;
    bool has_shadow = true;
    bool is_moon = false; // under the open sky: see Daylight
    float highlights = 1; // strength of its glitter on what is smooth
    float shadow_distance = 120;
};

// The strongest 120 in reach are drawn, each up to its range.
class PointLight : public Light {
public:
    using Light::Light;
    float range = 10;
    float steepness = 1; // of the fall-off
    // From this distance to the camera on it grows dimmer, over `fade` metres; 0 is never.
    float fade_from = 0, fade = 10;
    bool is_seen_afar = false; // also where the player's quality lets other lamps fade
    bool has_highlights = true;
    bool has_shadow = false; // at the high step, for the 16 most important ones; else it shines through walls
    Box3 room;               // in its own axes: without a shadow it lights nothing beyond; empty is without limit
};

class SpotLight : public PointLight {
public:
    using PointLight::PointLight;
    float angle = 0.4f; // half of the cone, radians; shines along -z
};

inline const Group<Light> LIGHTS{"lights"};
