#pragma once

#include <cstdint>

// Smooth noise in the plane, -1 to 1, equal on every machine.
class Noise {
public:
    explicit Noise(std::uint32_t seed, double frequency = 1, int octaves = 1)
        : _seed(seed)
        , _frequency(frequency)
        , _octaves(octaves)
    {
    }

    double at(double x, double y) const;

private:
    std::uint32_t _seed;
    double _frequency;
    int _octaves;
};
