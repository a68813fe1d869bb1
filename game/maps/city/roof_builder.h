#pragma once

#include "game/maps/city/town_roofs.h"
#include "models/mesh.h"
#include "render/static_batch.h"

// The visible parts of one pitched roof: tiles, gables, boards at the edges, chimneys and dormers.
class RoofBuilder {
public:
    // `tiles` and `walls` are the pieces of the town that it belongs to.
    RoofBuilder(const TownRoof& roof, double seed);

    void add_tiles(Surface& tiles) const;
    void add_ridge(Surface& tiles) const;
    // `beams` gets those before the gables, if there are any.
    void add_gables(Surface& walls, Surface* beams, Color wall, bool is_brick, float style) const;
    void add_edges(StaticBatch& trim) const;
    void add_chimneys(StaticBatch& details, int count) const;
    void add_skylights(StaticBatch& details) const;
    void add_dormers(StaticBatch& details, const Shared<Material>& opening) const;

private:
    Vector3 _at(double across, double up, double along) const
    {
        return _frame * Vector3{float(across), float(up), float(along)};
    }

    void _add_aerial(StaticBatch& details, const Transform& foot) const;
    bool _has_dormers(int side) const; // -1 or 1

    const TownRoof& _roof;
    Transform _frame; // x across the ridge, z along it, its origin at the eaves
    double _seed;
};
