#pragma once

#include "base/shared.h"
#include "math/vector2.h"

struct Material;
class Node;
class Texture;

// Grass, and trodden earth where the picture is bright. `area` is what it covers of the map, x and z. Dryness
// takes the colour out: 0 is a meadow in spring, 1 a waste. Where `roofs` has a 1 it stays dry and free of snow.
Shared<Material> worn_ground(
    Shared<Texture> paths, const Rect& area, double dryness = 0, Shared<Texture> roofs = nullptr);

// Fields up to the horizon, below the map's own ground: drones look over its wall.
void add_far_land(Node& map);
