#pragma once

#include "base/shared.h"

struct Material;
class Mesh;

// The small plants of a meadow, made once: tree().keep<GrassPlants>(). Only machines with a display need them.
struct GrassPlants {
    // clang-format off
    enum Plant {
        LAWN, LAWN_2, TUFT, TUFT_2, TUFT_3, FLOWER, FLOWER_2, PEBBLE, BOULDER, BOULDER_2,
        FERN, FERN_2, BUTTERBUR, BUTTERBUR_2, LOG, LOG_2, // of woods
        COUNT
    };
    // clang-format on

    GrassPlants();

    Shared<Mesh> meshes[COUNT];
    Shared<Material> leaf;               // of all that sways; set "calm" to 1 for plants without wind
    Shared<Material> rock, trodden_rock; // of stones; where many people walk they are bare and light
    Shared<Material> earth, earth_edge;  // below them; the second fades with the corners' alpha
};
