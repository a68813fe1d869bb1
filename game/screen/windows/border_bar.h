#pragma once

#include "gui/control.h"

class PlayerCharacter;

// How long a player may still stay outside of the play area.
class BorderBar : public Kind<BorderBar> {
public:
    BorderBar() { fill(); }
    static bool warns(const PlayerCharacter& player);
    void draw(Painter&) override;
};
