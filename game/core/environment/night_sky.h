#pragma once

#include "game/core/environment/astronomy.h"

#include <array>

// Where the bodies of the real sky stand at a moment, as directions in the world.
struct NightSky {
    Vector3 axis_x{1, 0, 0}, axis_y{0, 0, 1}, axis_z{0, 1, 0}; // of the star maps: the last one is the celestial pole
    Vector3 sun{0, -1, 0}, moon{0, -1, 0};
    double moon_illumination = 0.5;
    struct Planet {
        Vector3 direction;
        double brightness = 0;
    };
    std::array<Planet, Astronomy::PLANET_COUNT> planets;
    Vector3 comet{0, 1, 0}, comet_tail{0, 1, 0}; // head and end of the tail

    static constexpr double COMET_TAIL_DEG = 26;

    static NightSky at(double unix);
};
