#pragma once

#include "gui/control.h"

// Where the stick for walking or looking is, with its dead zone.
class GamepadStickView : public Kind<GamepadStickView> {
public:
    enum Group { MOVE, LOOK };
    explicit GamepadStickView(Group group, double side = 130) : _group(group) { size(side, side); }

    GamepadStickView& group(Group group)
    {
        _group = group;
        return *this;
    }
    void draw(Painter&) override;

private:
    Group _group;
};
