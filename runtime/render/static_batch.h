#pragma once

#include "models/model.h"
#include "physics/shape.h"
#include "render/visual.h"

// Collects what never moves and merges it: a node for each part of the map with a piece for each material, one body's
// triangles for what is solid. Materials that are only a colour become one, the colour goes into the corners.
//
//     StaticBatch batch(has_display()); // a server keeps only what is solid
//     batch.add_box({2, 1, 0.1f}, Transform::at({0, 0.5f, 0}), {oak}, StaticBatch::SOLID);
//     batch.place_in(*this);
//     add<StaticBody>(Shape(batch.solid()));
class StaticBatch {
public:
    // Cells are squares of the ground, so that what is out of view is left out. The first lies round the origin.
    explicit StaticBatch(bool is_seen, float cell = 64);
    ~StaticBatch();

    struct Look {
        Shared<Material> material;
        Color tint = WHITE;
        Visual::Shadow shadow = Visual::CASTS;
        unsigned layers = 1;
        float to = 0, fade = 0; // gone beyond that distance
        float from = 0;         // and before this one
        float shadow_to = 0;    // casts none beyond that
    };
    enum Body { THIN_AIR, SOLID };

    void add(const Surface& surface, const Transform& place, const Look& look, Body body = THIN_AIR);
    void add(const Model& model, const Transform& place, const Look& look, Body body = THIN_AIR);
    void add(const Model& model, const Transform& place, Body body = THIN_AIR) { add(model, place, Look(), body); }
    void add_box(Vector3 size, const Transform& middle, const Look& look, Body body = THIN_AIR);
    void set_hook(const SurfaceHook& hook); // for all that is only a colour

    const Triangles& solid() const { return _solid; }
    void place_in(Node& parent, const std::string& name = "Feststehend"); // empties the batch, but for what is solid

private:
    struct Pieces;
    Surface& _piece_for(const Look& look, Vector3 middle);
    bool _is_seen;
    float _cell;
    Owned<Pieces> _pieces;
    Triangles _solid;
};
