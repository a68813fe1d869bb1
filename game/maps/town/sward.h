#pragma once

#include "math/polygon.h"
#include "math/squares.h"
#include "render/mesh_instance.h"

class FieldPlants;
class GameWorld;
class GrassMask;
class Record;

// The tips of lawns near the eye: without them grass is a carpet. Where no mower gets, at the feet of walls, fences,
// hedges and trunks, it is longer.
class Sward {
public:
    static constexpr double TILE = 2; // metres
    using Copies = std::vector<InstancedMesh::Instance>;

    Sward(GameWorld& world, const GrassMask& mask, const std::vector<Record>& objects);

    // One tile of lawn, or single tufts where something cuts into it.
    void grow(int x, int z, Copies& lawn, Copies& long_tufts) const;
    void grow_at_feet(const Rect& area, Copies& long_tufts) const;

private:
    struct Foot { // a line, or a point twice
        Vector2 from, to;
        double out; // half its thickness
    };
    bool _is_lawn(int x, int z) const;
    void _put(Copies& copies, Vector2 at, float height) const;

    GameWorld& _world;
    const GrassMask& _mask;
    const FieldPlants* _fields; // has plants of its own
    std::vector<Foot> _feet;
    ThingsBySquare<int> _by_place{16};
};
