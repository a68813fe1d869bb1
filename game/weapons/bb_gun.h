#pragma once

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
