#pragma once

#include "gui/control.h"
#include "scene/signal.h"

// The whole map over the screen. A press beside it asks to close it.
class WorldMap : public Kind<WorldMap> {
public:
    WorldMap();

    void open_map() { visible(true); }
    void close_map() { visible(false); }
    Signal<> close_requested;

    void draw(Painter&) override;
    bool press(const Press&) override;

private:
    double _scale() const; // pixels a metre
    Rect _map_on_screen() const;
    Vector2 _on_screen(Vector2 point) const;
};
