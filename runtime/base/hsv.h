#pragma once

#include "base/color.h"

// A colour as people choose it. The hue runs from 0 (red) over 2 (green) and 4 (blue) to 6.
struct Hsv {
    double hue = 0, saturation = 0, value = 0;

    static Hsv of(Color color);
    Color color() const;
};
