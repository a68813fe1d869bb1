#include "game/screen/input/gamepad_stick_view.h"

#include "game/core/input/gamepad.h"
#include "gui/painter.h"
#include "math/scalar.h"
#include "scene/tree.h"

void GamepadStickView::draw(Painter& p)
{
    const Gamepad& pad = tree().keep<Gamepad>();
    const Vector2 centre = rect().size() / 2;
    const double radius = rect().width / 2 - 4;
    constexpr Color LINE{1, 1, 1, 0.25};
    p.disc(centre, radius, {0.04, 0.05, 0.08, 0.9});
    p.disc(centre, radius * pad.deadzone, {1, 1, 1, 0.10});
    p.ring(centre, radius * pad.deadzone, {0.7, 0.72, 0.78, 0.7});
    p.line(centre - Vector2{radius, 0}, centre + Vector2{radius, 0}, LINE);
    p.line(centre - Vector2{0, radius}, centre + Vector2{0, radius}, LINE);
    p.ring(centre, radius, theme().accent.alpha(0.6), 2);
    if (_group == MOVE && pad.sprint_by_stick)
        p.arc(centre, radius * (pad.deadzone + (1 - pad.deadzone) * pad.sprint_threshold), radians(210), radians(330),
            {1, 0.6, 0.2}, 3);
    const auto& axes = pad.axes;
    const auto& [x, y] = _group == MOVE ? std::pair{axes.move_x, axes.move_y} : std::pair{axes.look_x, axes.look_y};
    const Vector2 stick{pad.live_value(x.axis) * x.sign, pad.live_value(y.axis) * y.sign};
    p.disc(centre + stick * radius, 7, theme().accent);
    p.ring(centre + stick * radius, 7, BLACK.alpha(0.7), 1.5);
}
