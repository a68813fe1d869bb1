#pragma once

#include "base/shared.h"
#include "math/vector3.h"
#include "models/material.h"

#include <utility>
#include <vector>

class Node;

// Small lamps by the thousand: those of one place are a single mesh. Each is a plate that turns to the camera, for a
// glowing ball looks the same from everywhere.
class Bulbs {
public:
    Bulbs();

    struct Bulb {
        Vector3 place;
        float halo = 0.3f; // metres across, below 1; the glass in it is in proportion
    };
    struct Reach {
        float glass = 260, halo = 110; // metres
    };
    void place_in(Node& parent, const std::vector<Bulb>& bulbs, Reach reach);
    void place_cables(Node& parent, const std::vector<std::pair<Vector3, Vector3>>& cables, float reach);

    void shine(bool is_lit, double night, bool twinkles); // all of them

private:
    Shared<Material> _glass = share<Material>(), _halo = share<Material>(), _cable = share<Material>();
};
