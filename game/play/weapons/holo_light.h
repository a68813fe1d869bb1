#pragma once

#include "base/color.h"
#include "math/vector3.h"

class Node;
struct HoloGenerator;

// Light that a hologram generator sends along with its bearer's shots and grenades. It hurts nobody.
namespace HoloLight {
bool is_of_shock_kind(const Node& anywhere, const HoloGenerator& generator);
bool shines(const Node& anywhere, const HoloGenerator& generator); // is of that kind, switched on, and works here
void follow_shot(Node& world, Vector3 from, Vector3 to, Color color, bool is_own);
} // namespace HoloLight
