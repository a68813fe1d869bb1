#pragma once

#include "models/material.h"

#include <string_view>

class Node;

// What things on the map are made of, each once: map_material(node, "concrete"). An unknown name is grey.
const Shared<Material>& map_material(const Node& node, std::string_view name);

// Wet ground is darker and smoother, snow lies in patches. For everything flat under the open sky.
extern const SurfaceHook GROUND_WEATHER;
// The same for what stands there: snow lies on whatever looks up. Set "dry" to the height up to which it has a roof.
extern const SurfaceHook OPEN_AIR;
extern const SurfaceHook TREE_WIND; // the same, and moves
extern const SurfaceHook ROTOR;     // the same, and turns. Set "hub" to the height of its axle
extern const SurfaceHook OF_SNOW;   // the same, and is there only while snow lies
extern const SurfaceHook WASHING;   // the same, and hangs there on dry days only
// Indoors and below ground. Set "open" to the share of the sky that is seen from there.
extern const SurfaceHook UNDER_ROOF;

// The colour of grass, for all that shows some: of the ground's picture with twice its contrast, with clover here and
// moss there. `wide` is noise(place * 0.043).
inline constexpr std::string_view GRASS_TONE = R"(
vec3 grass_tone(vec3 ground, vec4 wide)
{
    vec3 kind = mix(vec3(5.0, 6.4, 4.0), vec3(4.1, 6.1, 3.9), smoothstep(0.42, 0.60, wide.z));
    return ground * ground.g * (0.80 + 0.40 * wide.x) * kind;
}
vec3 grass_tone(sampler2D land, vec4 area) // the same from the whole map's picture
{
    vec2 p = v_place.xz;
    return grass_tone(to_linear(texture(land, (p - area.xy) / area.zw).rgb) * 0.477, texture(t_noise, p * 0.043, -1.5));
}
)";
