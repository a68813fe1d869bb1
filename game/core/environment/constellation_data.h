#pragma once

#include <string>
#include <string_view>
#include <vector>

// A figure of the night sky: lines from star to star.
struct Constellation {
    struct Star {
        double right_ascension, declination; // radians
    };
    std::string code; // "Ori"
    std::string name;
    std::vector<std::vector<Star>> lines;
    double radius = 0; // degrees, from its middle to its farthest star

    static const std::vector<Constellation>& all(); // of the packaged content; read once
    static const Constellation* find(std::string_view code);
};
