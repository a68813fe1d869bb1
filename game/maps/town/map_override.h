#pragma once

#include "base/value.h"
#include "scene/node.h"

// What a server operator's own file says instead of the packaged map: areas, capture points, lights of the season.
// Everybody who plays there gets it, until the world is left.
class MapOverride : public Node {
public:
    MapOverride();
    void server_start(); // reads the file

private:
    void ready() override;
    void leave_world() override;
    void _take();
    void _name_silent_areas();

    struct State {
        bool is_active = false;
        Array objects;
    } _state;
};
