#pragma once

#include "base/color.h"
#include "base/shared.h"
#include "base/value.h"

#include <string>

struct Material;

Color written_color(const std::string& digits); // as looks write them, "c89878"

// The mean colour of the sex's skin, which a look's own replaces.
Color skin_base(bool is_male);
Color skin_tint(const Record& look, bool is_male); // multiplied with the picture it gives the wanted mean

// One material for all who share model and colour.
Shared<Material> tinted(const Shared<Material>& own, Color tint, bool by_corner = false);

// tips: how high above the soles long hair ends.
Shared<Material> hair_material(const Shared<Material>& own, Color color, bool is_shaved, float tips = 0);
// The eyes' own picture with the iris in another colour.
Shared<Material> eyes_of(const Shared<Material>& own, const std::string& wanted);
