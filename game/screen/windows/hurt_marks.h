#pragma once

#include "gui/control.h"
#include "math/vector3.h"

#include <vector>

// Red arcs round the crosshair that point to where the last hits came from.
class HurtMarks : public Kind<HurtMarks> {
public:
    HurtMarks();
    void hurt(Vector3 from);
    void draw(Painter&) override;

private:
    struct Hurt {
        Vector3 from;
        double at; // by the tree's clock
    };
    std::vector<Hurt> _hurts;
};
