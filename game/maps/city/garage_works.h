#pragma once

#include "game/maps/city/garage_plan.h"
#include "game/maps/town/model_copies.h"
#include "render/static_batch.h"

// What the garage and its entrances are built with. Boxes stand at a point of the plan and are turned with an axis:
// their size runs along it, up, and across.
struct GarageWorks {
    explicit GarageWorks(Node3D& garage);

    enum Stuff {
        FLOOR,
        CEILING,
        WALLS,
        WALLS_OUTSIDE,
        PILLARS,
        RAMP,
        STAIRS,
        ROOF,
        PLASTER,
        GRASS,
        METAL,
        PAINT,
        HAZARD,
        STUFFS
    };

    void box(Vector2 at, Vector2 axis, Vector3 size, float middle, Stuff stuff, StaticBatch::Body = StaticBatch::SOLID);
    void wall(Vector2 from, Vector2 to, float thickness, float bottom, float top, Stuff stuff);
    // Its upper side runs through both points.
    void slab(Vector3 from, Vector3 to, float width, float thickness, Stuff stuff);
    void slope(Vector3 from, Vector3 to, float width); // only for feet
    void keep_enemies_out(Vector2 at, Vector2 across, float width);
    void label(const char* text, Vector3 at, Vector2 facing, Color color);
    void sign(const char* text, Vector2 at, Vector2 facing, Color color, float pole);
    void place();

    static constexpr unsigned BELOW_THE_STREET = 2; // visual layer, where street lamps don't shine
    StaticBatch::Look look(Stuff stuff);

    Node3D& garage;
    const bool is_seen;
    StaticBatch seen;
    ModelCopies copies;
    Triangles solid;

private:
    Shared<Material> _materials[STUFFS];
};

// From the street down to the garage's floor, with the portal over it.
void build_garage_ramp(GarageWorks& works, const GaragePlan::Ramp& ramp);
