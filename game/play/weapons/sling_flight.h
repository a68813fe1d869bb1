#pragma once

#include "base/color.h"
#include "math/vector3.h"

class Node;

// A sling's stone. Its way follows from where it began, where it was aimed and a seed, so that the server and all
// players let the very same one fly.
struct SlingFlight {
    static constexpr double RANGE = 35, MAX_TIME = 4; // metres over the ground, seconds
    static constexpr double FIRE_INTERVAL = 0.9;
    static constexpr int SEEDS = 1'000'000;

    SlingFlight(Vector3 origin, Vector3 direction, int seed); // spread as the seed says

    Vector3 position_at(double time) const;
    double range_at(double time) const;
    bool is_over(double time) const { return time > MAX_TIME || range_at(time) > RANGE; }

    // What everybody sees of it; nothing without a display.
    static void show(Node& parent, const SlingFlight& flight, Color color);

    Vector3 origin, aim;
    int seed;
};
