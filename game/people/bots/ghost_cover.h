#pragma once

#include "math/vector3.h"

#include <optional>

class PlayerCharacter;

// The nearest place, a few steps away, where somebody who looks from `enemy` doesn't see the player.
std::optional<Vector3> find_cover(const PlayerCharacter& player, Vector3 enemy);
