#pragma once

#include "models/material.h"

class Node;

// Of windows that are mere boxes: the sky in it, and a curtain behind.
constexpr Color WINDOW_GLASS{0.29, 0.33, 0.37};

// Walls: the corner's colour is the wall's. Texture place: metres from the wall's left end, and above the ground.
// First extra numbers: length of the wall, height of its eaves, where its door is (-9: none), seed of the building.
// Second: place of its style in all_facade_styles(), finish, 1 for a shop, 1 for a wall below a gable.
enum WallFinish { PLASTER, BRICK };
Shared<Material> facade_material(const Node& node);

// By night, of the ground before a wall with the same numbers. Texture place: metres from the wall's left end, and away
// from it.
Shared<Material> facade_light_material(const Node& node);

Shared<Material> roof_material(const Node& node); // tiles; the corner's colour is theirs
