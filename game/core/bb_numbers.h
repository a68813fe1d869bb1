#pragma once

#include "base/color.h"

// Numbers of the two guns; client and server count by the same.
struct BbGun {
    int magazine;
    double interval; // seconds between two shots
    double reload_time;
    double reach; // metres
    bool is_automatic;
};
inline constexpr BbGun RIFLE{30, 0.1, 2.0, 160, true};
inline constexpr BbGun PISTOL{23, 0.16, 1.6, 80, false};
inline constexpr float BB_SPEED = 300; // metres a second, for all of them

// Pellets show who fired them; without a faction they are white.
inline constexpr Color BB_COLORS[] = {{0.45, 0.78, 1.0}, {1.0, 0.4, 0.4}, {1.0, 0.92, 0.2}, {0.45, 1.0, 0.5}};
constexpr Color bb_color(int team) { return team < 0 ? WHITE : BB_COLORS[team > 3 ? 3 : team]; }
