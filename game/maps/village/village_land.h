#pragma once

#include "base/value.h"
#include "math/polygon.h"

// The ground of the village: gentle hills round a flat market, levelled where houses stand. The same on every machine.
class VillageLand {
public:
    static constexpr float HALF = 150; // of the square; one sees a little further

    explicit VillageLand(const Record& placement); // "wege", "maerkte", "flach"

    double height_at(double x, double z) const;
    double path_value(Vector2 point) const; // below 1 on paths and markets, more the further away

private:
    struct Site {
        Vector2 centre;
        double inner, outer, height;
    };
    struct Path {
        Vector2 from, to;
        double half;
    };
    struct Market {
        Vector2 centre;
        double radius;
    };
    std::vector<Site> _sites;
    std::vector<Path> _paths;
    std::vector<Market> _markets;
};
