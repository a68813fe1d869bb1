#include "math/noise.h"

#include <cmath>

namespace {

// Slope of the noise at a grid point: one of sixteen directions, from a mixed hash.
double slope(std::uint32_t seed, std::int64_t x, std::int64_t y, double dx, double dy)
{
    std::uint32_t hash
        = seed ^ static_cast<std::uint32_t>(x) * 0x8da6b343u ^ static_cast<std::uint32_t>(y) * 0xd8163841u;
    hash = (hash ^ (hash >> 15)) * 0x2c1b3c6du;
    hash = (hash ^ (hash >> 12)) * 0x297a2d39u;
    hash ^= hash >> 15;
    static constexpr double X[] = {1, 0.924, 0.707, 0.383, 0, -0.383, -0.707, -0.924};
    static constexpr double Y[] = {0, 0.383, 0.707, 0.924, 1, 0.924, 0.707, 0.383};
    const double side = hash & 8 ? -1 : 1;
    return side * (X[hash & 7] * dx + Y[hash & 7] * dy);
}

double smooth(double t) { return t * t * t * (t * (t * 6 - 15) + 10); }

double layer(std::uint32_t seed, double x, double y)
{
    const std::int64_t left = static_cast<std::int64_t>(std::floor(x)), top = static_cast<std::int64_t>(std::floor(y));
    const double dx = x - static_cast<double>(left), dy = y - static_cast<double>(top);
    auto corner = [&](int i, int j) { return slope(seed, left + i, top + j, dx - i, dy - j); };
    const double a = corner(0, 0), b = corner(1, 0), c = corner(0, 1), d = corner(1, 1);
    const double sx = smooth(dx), sy = smooth(dy);
    const double upper = a + (b - a) * sx, lower = c + (d - c) * sx;
    return (upper + (lower - upper) * sy) * 1.5;
}

} // namespace

double Noise::at(double x, double y) const
{
    double sum = 0, weight = 1, all = 0, frequency = _frequency;
    for (int i = 0; i < _octaves; ++i, weight /= 2, frequency *= 2) {
        sum += weight * layer(_seed + static_cast<std::uint32_t>(i), x * frequency, y * frequency);
        all += weight;
    }
    const double value = sum / all;
    return value < -1 ? -1 : value > 1 ? 1 : value;
}
