#pragma once

#include "gui/control.h"

// How long a player may still stay outside of the play area.
class BorderBar : public Kind<BorderBar> {
public:
    BorderBar() { fill(); }
    void draw(Painter&) override;
};
