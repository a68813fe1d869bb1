#pragma once

#include "game/app/previews/map_walk.h"
#include "game/core/map_object.h"

// The whole bunker, on foot or flying.
class BunkerPreview : public MapWalk {
public:
    BunkerPreview();

private:
    void begin() override;
};

// A single room of the bunker, 20 x 30 m, in any of its layouts: --seed=7, or N for the next one.
class BackroomsPreview : public MapWalk {
public:
    BackroomsPreview();

private:
    bool has_map() const override { return false; }
    void enter_world() override;
    void begin() override;
    void _build();

    Record _room;
    Handle<Node3D> _root;
};
