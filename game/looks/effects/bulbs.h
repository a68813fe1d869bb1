#pragma once

#include "base/shared.h"
#include "models/material.h"
#include "models/mesh.h"
#include "scene/node3d.h"

#include <vector>

// How small lamps look, by the thousand: lit or not, all that belong together alike.
class Bulbs {
public:
    struct Halo {
        Color color{1, 0.68, 0.32};
        float by_day = 0.08f, by_night = 0.52f; // its strength
    };
    Bulbs() : Bulbs(BLACK_CABLE, {}) {}
    Bulbs(Color cable, const Halo& halo, float cable_width = 0.012f);
    static constexpr Color BLACK_CABLE{0.03, 0.04, 0.03};
    void shine(bool is_lit, double night, bool twinkles, double level = 1);

private:
    friend class Garland;
    Shared<Material> _glass = share<Material>(), _halo = share<Material>(), _cable = share<Material>();
};

// Bulbs that are seen together, one mesh. Each is a plate that turns to the camera, for a glowing ball looks the same
// from everywhere.
class Garland : public Node3D {
public:
    struct Reach {
        float glass = 260, halo = 110, cable = 130; // metres
        Reach operator*(float by) const { return {glass * by, halo * by, cable * by}; }
    };
    Garland(const Bulbs& look, Reach reach);

    struct Bulb {
        Vector3 place;
        float halo = 0.3f; // metres across, below 1; the glass in it is in proportion
    };
    struct Cable {
        Vector3 from, to;
    };
    // Instead of what hung before. What swings hangs anew in each picture: packing it wouldn't pay.
    void hang(const std::vector<Bulb>& bulbs, const std::vector<Cable>& cables = {}, bool swings = false);

private:
    void _add(const char* name, const Shared<Mesh>& mesh, const Shared<Material>& material, float reach);
    Shared<Mesh> _bulbs = share<Mesh>(), _cables = share<Mesh>();
};
