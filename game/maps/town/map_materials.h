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
extern const SurfaceHook ROTOR;
extern const SurfaceHook TREE_WIND; // the same, and moves
extern const SurfaceHook ROTOR;     // the same, and turns
// Indoors and below ground. Set "open" to the share of the sky that is seen from there.
extern const SurfaceHook UNDER_ROOF;
