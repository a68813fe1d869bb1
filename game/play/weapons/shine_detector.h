#pragma once

#include "math/vector3.h"

#include <optional>

class PlayerCharacter;

// What a player's laser or lamp falls on.
struct ShineHit {
    Vector3 point;
    double rate = 0; // share of a full charge that this light gives in a second
    bool is_laser = false, is_lamp = false;
};

namespace ShineDetector {
inline constexpr double LASER_TIME = 3, FLASHLIGHT_TIME[] = {10, 20, 30}; // seconds of a full charge, by lamp level

std::optional<ShineHit> detect(const PlayerCharacter& player);
} // namespace ShineDetector
