#pragma once

#include "base/color.h"

#include <map>
#include <string>
#include <vector>

class Record;

// What one kind of street is painted in. Each house gets one of what there is.
struct StreetPaints {
    double brick_houses = 0.5; // share of them
    std::vector<Color> plasters{{0.93, 0.90, 0.84}}, bricks{{0.52, 0.33, 0.28}};
    std::vector<Color> paints{
        {0.5, 0.4, 0.3}, {0.3, 0.2, 0.15}, {0.2, 0.3, 0.25}}; // of frames on white walls; two of wood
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
