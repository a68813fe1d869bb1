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
    void frame(double seconds) override;
    void leave_world() override;

    struct State {
        bool is_active = false;
        Array objects;
    } _state;
    int _revision = 0; // of the list that the zones were read from
};
