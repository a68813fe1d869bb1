#pragma once

#include "base/color.h"

#include <map>
#include <string>
#include <vector>

class Record;

// What the houses of one kind of street are made of.
struct StreetPaints {
    double brick_houses = 0.5;                                     // share of them
    std::vector<Color> paints{{0.3, 0.2, 0.15}, {0.2, 0.3, 0.25}}; // of wood
};

// Houses of a street are related, and those of the next one look different.
class TownPaints {
public:
    explicit TownPaints(const Record& town); // "data/town.json"

    int street_of(const std::string& building) const; // its number
    const StreetPaints& street(int number) const { return _streets[std::size_t(number)]; }
    std::vector<float> for_facades() const; // "paints" in facade.glsl

private:
    std::vector<StreetPaints> _streets;
    std::map<std::string, int> _street_of;
};
