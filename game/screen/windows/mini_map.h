#pragma once

#include "game/play/chat/map_marks.h"
#include "gui/control.h"

class Node3D;

// The square map in a corner, north up. Plus and minus change how much of the world it shows.
class MiniMap : public Kind<MiniMap> {
public:
    static constexpr double SIZE = MINIMAP_SIDE;

    MiniMap();
    void draw(Painter&) override;

    Handle<Node3D> player; // or its drone, while it looks through that

private:
    void ready() override;
    void frame(double seconds) override;
    double _range() const;
    void _zoom(int steps);

    double _label_left = 0; // seconds for which the range is named
};
