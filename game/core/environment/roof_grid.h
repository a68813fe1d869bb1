#pragma once

#include "base/shared.h"
#include "math/vector3.h"
#include "models/texture.h"
#include "scene/node.h"

// Heights of the highest surface round the camera, as a picture that rain reads. It wraps round: a place keeps its
// pixel while the camera moves, so only what comes newly into reach costs rays.
class RoofGrid {
public:
    RoofGrid(double reach, double cell, int rays_at_once);

    void update(const Node& where, Vector3 eye);

    const Shared<Texture>& picture() const { return _picture; }
    double cell() const { return _cell; }
    int size() const { return _size; } // cells a side

    static constexpr float UNKNOWN = 100000; // nothing falls there yet
    static constexpr float OPEN_SKY = -100000;

private:
    struct Slot {
        int column = 0, row = 0;
        bool is_known = false;
    };
    std::size_t _slot(int column, int row) const;

    double _cell;
    int _size, _rays_at_once;
    std::vector<Slot> _slots;
    std::vector<float> _heights;
    Shared<Texture> _picture;
    int _column = 1 << 30, _row = 1 << 30;
    bool _is_pending = true;
};
