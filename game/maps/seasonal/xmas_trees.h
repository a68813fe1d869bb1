#pragma once

#include "math/vector3.h"
#include "models/material.h"
#include "scene/node3d.h"

#include <vector>

class Bulbs;
class PointLight;

// Decorated trees on the squares and between the houses. The three nearest ones shine on what is around them.
class XmasTrees : public Node3D {
public:
    explicit XmasTrees(Bulbs& bulbs);

    void update(bool is_lit, double night, bool twinkles); // about once a second

private:
    struct Spot {
        Vector3 foot;
        float height;
        int size;
        float yaw;
        bool is_near = false;
    };
    void frame(double seconds) override;
    void _read();
    void _add_tree(const Spot& spot);
    void _place_lamps();

    Bulbs& _bulbs;
    bool _is_read = false, _is_lit = false, _twinkles = false;
    float _glow = 0;                    // by night, when lit
    std::vector<Spot> _trees, _waiting; // the latter to be built, the nearest last
    Shared<Material> _flames[4];        // a group each, out of step
    double _time = 0;
    Shared<Material> _star = share<Material>(), _shafts = share<Material>(), _twigs, _far_twigs;
    std::vector<PointLight*> _lamps;
};
