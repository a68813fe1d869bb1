#pragma once

#include "models/material.h"
#include "models/mesh.h"

#include <string_view>

class Node;

// Walls: the corner's colour is the wall's. Texture place: metres along the wall, and above the ground.
// First extra numbers: length of the wall, height of its eaves, where its door is (-9: none), seed of the building.
// Second: its facade_number(), columns of windows, 1 below a gable, 1 for bricks (of the ground before it: for a shop;
// of what hangs before it: its Woodwork).
// facade.glsl tells which kinds there are.
inline float facade_number(int style, int street) { return float(style + 8 * street); } // places in both tables

// What hangs before a house's wall, as facade.glsl numbers it.
enum Woodwork { NO_WOODWORK, SHUTTERS, BEAMS, GABLE_BEAMS, GATE };

Shared<Material> facade_material(const Node& node, std::string_view kind);

// A window in what stands out of a house: a dormer, a bay, a balcony's door; or a balcony's railing. It looks towards
// the place's z.
Surface facade_window(
    const Shared<Material>& opening, Vector2 size, double seed, int number, Color casing = {0.86, 0.86, 0.84});

Shared<Material> roof_material(const Node& node); // tiles; the corner's colour is theirs
