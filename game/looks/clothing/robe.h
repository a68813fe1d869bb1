#pragma once

#include "game/looks/clothing/garment.h"

// A festive robe: a coat over trunk and arms, a wide skirt from the waist down, and what is sewn onto them. Coloured by
// corner; counted as looks count robes.
struct Robe {
    Garment coat;
    Surface armbands;
    Garment inner; // under open robes
    Surface skirt, inner_skirt, trims;
    Surface far_trims;                          // with the band down a closed skirt, which is on its picture near by
    Surface far_skirts[2], far_inner_skirts[2]; // from two distances
};
inline constexpr int FAR_SKIRTS[] = {2, 4}; // every which of their rows is left there
struct RobeStyle;
Robe make_robe(const BodyMesh& body, const RobeStyle& style);

// With the stripes and patterns that are too fine for the mesh.
Shared<Material> skirt_material(int robe, bool is_male, bool is_inner = false);
Shared<Material> robe_trim_material(int robe, bool is_male);
