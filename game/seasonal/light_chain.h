#pragma once

#include "math/vector3.h"

#include <string>
#include <vector>

// Where the bulbs and cables of one chain hang between two lamps.
struct LightChain {
    struct Cable {
        Vector3 from, to;
    };
    std::vector<Vector3> bulbs;
    std::vector<Cable> cables;

    // "bogen", "zickzack", "staebe" or "dreiecke"
    static LightChain hung(Vector3 from, Vector3 to, const std::string& form);
    // Side streets keep to the plain bow; "gemischt" changes from chain to chain.
    static std::string form_for(const std::string& wanted, int variant, bool is_side_street);
};
