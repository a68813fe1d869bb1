#pragma once

#include "math/vector2.h"

#include <vector>

class Array;

// A closed round through the town. Places on it are metres from its first point, any number of rounds further.
class SleighRoute {
public:
    SleighRoute() = default;
    explicit SleighRoute(const Array& numbers); // x and z by turns

    bool is_usable() const { return _points.size() >= 3 && _length > 0; }
    double length() const { return _length; }
    Vector2 point_at(double metres) const;
    Vector2 direction_at(double metres) const; // one metre long

private:
    std::vector<Vector2> _points; // a metre apart, more or less
    double _length = 0;
};

// Somebody talks to a rider: the sleigh waits a minute from then on, but never longer than five.
struct SleighHold {
    double left = 0, lasted = 0; // seconds

    void ask();
    bool pass(double seconds); // is it still held?
};
