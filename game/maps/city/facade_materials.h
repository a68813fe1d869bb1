#pragma once

#include "models/material.h"

#include <string_view>

class Node;

// Of windows that are mere boxes: the sky in it, and a curtain behind.
constexpr Color WINDOW_GLASS{0.29, 0.33, 0.37};

// Walls: the corner's colour is the wall's. Texture place: metres along the wall, and above the ground.
// First extra numbers: length of the wall, height of its eaves, where its door is (-9: none), seed of the building.
// Second: place of its style in all_facade_styles(), columns of windows, 1 below a gable.
// facade.glsl tells what switches there are.
Shared<Material> facade_material(const Node& node, std::string_view switches);

Shared<Material> roof_material(const Node& node); // tiles; the corner's colour is theirs
