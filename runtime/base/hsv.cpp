#include "base/hsv.h"

#include <algorithm>

Hsv Hsv::of(Color c)
{
    const double high = std::max({c.r, c.g, c.b}), low = std::min({c.r, c.g, c.b}), span = high - low;
    double hue = 0;
    if (span > 0)
        hue = high == c.r ? (c.g - c.b) / span : high == c.g ? 2 + (c.b - c.r) / span : 4 + (c.r - c.g) / span;
    return {hue < 0 ? hue + 6 : hue, high > 0 ? span / high : 0, high};
}

Color Hsv::color() const
{
    const auto channel = [this](double shift) {
        double k = shift + hue;
        k -= k >= 6 ? 6 : 0;
        return value - value * saturation * std::clamp(std::min(k, 4 - k), 0.0, 1.0);
    };
    return {channel(5), channel(3), channel(1)};
}
