#pragma once

#include "base/shared.h"
#include "models/material.h"

// One of the cloth colours, plain or camouflage; numbers outside of the list count as its nearest one. Patterns lie on
// the cloth as it hangs at rest, so they move with it and have no seams.
Shared<Material> cloth_material(int cloth, float repeats_per_metre = 1.7f, bool has_two_sides = false);
// The same with the folds, seams and pockets of this body's trousers and shirt, or of its vest.
Shared<Material> sewn_material(int cloth, bool is_male, bool is_vest);
Color cloth_color(int cloth); // its mean
Color pouch_color(int cloth);
// White: coloured by corner and by the node's tint.
Shared<Material> plain_material(float roughness, bool has_two_sides = false);
Shared<Material> many_things_material();     // the same; the corners' alpha is how rough each is
Shared<Material> linen_material();           // the same, woven and with folds
Shared<Material> lens_material(int goggles); // counted as looks count goggles
