#pragma once

#include "models/material.h"

#include <string_view>

class Node;

// What the bunker is made of: "wall", "floor", "ceiling", "concrete", "corner", "panel", "panel_off" and "neon", which
// glows in the colour it is tinted with.
const Shared<Material>& bunker_material(const Node& node, std::string_view name);
