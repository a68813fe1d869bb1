#include "game/looks/figures/flinch.h"

#include "math/scalar.h"
#include "scene/node3d.h"

#include <algorithm>
#include <cmath>
#include <utility>

constexpr double TIME = 0.35, BACK = 0.2, ASIDE = 0.16; // seconds, radians

void Flinch::shake(Node3D& figure, int health, double seconds)
{
    if (health < std::exchange(_health, health)) {
        _left = 1;
        _side = -_side;
    } else {
        _left = std::max(_left - seconds / TIME, 0.0);
    }
    const double share = std::sin(PI * std::sqrt(1 - _left)); // fast back, slowly upright
    figure.rotation.x = static_cast<float>(BACK * share);
    figure.rotation.z = static_cast<float>(ASIDE * share) * _side;
}
