#pragma once

#include "game/looks/clothing/boots.h"

// A folk costume: clothes for the whole body but head and hands, coloured by corner.
struct Outfit {
    std::vector<Garment> layers; // the outermost first
    Surface loose;               // skirt, apron, ribbons
    Surface far_loose[2];        // the same for whoever is far away
    BootColors boots;
    float hem = 9; // of a skirt: its height above the soles
};
Outfit make_outfit(const BodyMesh& body, int outfit); // counted as looks count outfits
