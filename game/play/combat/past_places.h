#pragma once

#include "math/vector3.h"
#include "scene/tree.h"

#include <algorithm>

// Where a body stood during the last three quarters of a second, on the server: shots count where the shooter saw it.
class PastPlaces {
public:
    void begin(Vector3 place) { std::fill(std::begin(_places), std::end(_places), place); }
    void add(Vector3 place) // once a step
    {
        _next = (_next + 1) % STEPS;
        _places[_next] = place;
    }
    Vector3 ago(double seconds) const
    {
        const double steps = std::clamp(seconds / Tree::STEP, 0.0, STEPS - 2.0);
        const int whole = static_cast<int>(steps);
        auto place = [&](int back) { return _places[(_next - back + STEPS) % STEPS]; };
        return mix(place(whole), place(whole + 1), static_cast<float>(steps - whole));
    }

private:
    static constexpr int STEPS = 48;
    Vector3 _places[STEPS]; // a ring
    int _next = 0;
};
