#pragma once

#include "base/color.h"
#include "base/owned.h"
#include "base/shared.h"
#include "math/transform.h"

#include <string>

class Node;
struct Material;

// Copies of models that stand all over a map: one draw for each file and part of the map, whatever their number.
class ModelCopies {
public:
    explicit ModelCopies(bool is_seen, float cell = 50);
    ~ModelCopies();

    struct Look {
        Color tint = WHITE;
        double vegetation = 0; // above 0 a plant: seen that many times as far as the player wants to see plants
        float to = 0;          // else gone beyond that distance; 0 is without limit
    };
    void add(const std::string& file, const Transform& place) { add(file, place, Look()); }
    void add(const std::string& file, const Transform& place, const Look& look); // below "objects/"
    void place_in(Node& parent);
    unsigned layers = 1;               // what lamps shine on them
    Shared<const Material> below_roof; // as much daylight and light of lamps as on this falls on them

private:
    struct Groups;
    bool _is_seen;
    float _cell;
    Owned<Groups> _groups;
};
