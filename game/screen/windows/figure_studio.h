#pragma once

#include "game/looks/figures/character_figure.h"
#include "render/offscreen_view.h"

// A figure in a world of its own, for portraits and windows.
class FigureStudio : public OffscreenView {
public:
    enum Framing { FACE, WHOLE };
    FigureStudio(Framing framing, int width, int height);

    CharacterFigure& show(const CharacterFigure::Wish& wish);
    void turn(double by);        // radians
    void come_nearer(double by); // metres

private:
    void frame(double seconds) override;
    Handle<CharacterFigure> _figure;
    double _yaw = 0.4, _distance = 3.3;
};
