#pragma once

#include "base/color.h"

#include <cstdint>

// Where a corner lies on its picture; v runs down.
struct TexturePlace {
    float u = 0, v = 0;
    bool operator==(const TexturePlace&) const = default;
};

// sRGB, one byte a channel.
struct ByteColor {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    constexpr ByteColor() = default;
    constexpr ByteColor(Color c) : r(_byte(c.r)), g(_byte(c.g)), b(_byte(c.b)), a(_byte(c.a)) {}
    constexpr operator Color() const { return {r / 255.0, g / 255.0, b / 255.0, a / 255.0}; }
    bool operator==(const ByteColor&) const = default;

private:
    static constexpr std::uint8_t _byte(float v)
    {
        return static_cast<std::uint8_t>(v <= 0 ? 0 : v >= 1 ? 255 : v * 255 + 0.5f);
    }
};

struct FourFloats {
    float x = 0, y = 0, z = 0, w = 0;
};
