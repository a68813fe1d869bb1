#include "game/looks/figures/flinch.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>
#include <utility>

constexpr double TIME = 0.35, MOST = 0.24;

float Flinch::lean(int health, double seconds)
{
    if (health < std::exchange(_health, health))
        _left = 1;
    else
        _left = std::max(_left - seconds / TIME, 0.0);
    return static_cast<float>(MOST * std::sin(PI * std::sqrt(1 - _left))); // fast back, slowly upright
}
