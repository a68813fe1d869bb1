#pragma once

#include "game/looks/effects/bulbs.h"

#include <string>
#include <vector>

// Where the bulbs and cables of one chain hang between two lamps.
struct LightChain {
    std::vector<Vector3> bulbs;
    std::vector<Garland::Cable> cables;

    // "bogen", "zickzack", "staebe" or "dreiecke"
    static LightChain hung(Vector3 from, Vector3 to, const std::string& form);
    // Side streets keep to the plain bow; "gemischt" changes from chain to chain.
    static std::string form_for(const std::string& wanted, int variant, bool is_side_street);
};
