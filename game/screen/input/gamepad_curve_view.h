#pragma once

#include "gui/control.h"
#include "scene/signal.h"

// A response curve to bend: points are dragged, added by a double click, removed by a right click.
class GamepadCurveView : public Kind<GamepadCurveView> {
public:
    GamepadCurveView();

    void set_input(int axis);
    int input() const { return _axis; }
    std::string live_text() const;
    Signal<> changed;  // while a point is dragged
    Signal<> released; // a change is complete

    void draw(Painter&) override;
    bool press(const Press&) override;
    void move(Vector2 at, Vector2 by) override;
    void release(const Press&) override;
    void let_go() override { release({}); }

private:
    bool _is_trigger() const { return _axis >= 4; }
    Rect _plot() const;
    Vector2 _on_plot(Vector2 point) const; // from a curve's point to pixels
    Vector2 _from_plot(Vector2 at) const;

    int _axis = 2;
    int _dragged = -1;
};
