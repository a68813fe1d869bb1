#pragma once

#include "models/material.h"

#include <string_view>

class Node;

// What the bunker is made of: "wall", "floor", "ceiling", "concrete", "corner", "panel", "panel_off", "stripe" round
// safe zones, and "neon", which glows in the colour it is tinted with.
inline constexpr Color SAFE_YELLOW{0.95, 0.75, 0.1};
const Shared<Material>& bunker_material(const Node& node, std::string_view name);
