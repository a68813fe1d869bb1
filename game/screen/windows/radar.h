#pragma once

#include "gui/control.h"

class Node3D;

// Everything within 100 m that the own team knows of, turned with the viewer: ahead is up.
class Radar : public Kind<Radar> {
public:
    static constexpr double RANGE = 100, RADIUS = 95;

    Radar() { size(2 * RADIUS, 2 * RADIUS); }
    void draw(Painter&) override;

    Handle<Node3D> player; // or its drone, while it looks through that
};
