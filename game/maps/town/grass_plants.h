#pragma once

#include "base/shared.h"

struct Material;
class Mesh;

// The small plants of a meadow, made once: tree().keep<GrassPlants>(). Only machines with a display need them.
struct GrassPlants {
    enum Plant { LAWN, LAWN_2, TUFT, TUFT_2, TUFT_3, FLOWER, FLOWER_2, PEBBLE, BOULDER, BOULDER_2, COUNT };

    GrassPlants();

    Shared<Mesh> meshes[COUNT];
    Shared<Material> earth, earth_edge; // below them; the second fades with the corners' alpha
};
