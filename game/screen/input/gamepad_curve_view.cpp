#include "game/screen/input/gamepad_curve_view.h"

#include "base/text.h"
#include "game/core/input/gamepad.h"
#include "gui/painter.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double HANDLE = 7, REACH = 16;

static int percent(double share) { return int(std::lround(share * 100)); }

GamepadCurveView::GamepadCurveView()
{
    size(300, 330);
    mouse(Mouse::TAKES);
}

void GamepadCurveView::set_input(int axis)
{
    _axis = axis;
    _dragged = -1;
}

std::string GamepadCurveView::live_text() const
{
    const Gamepad& pad = tree().keep<Gamepad>();
    const double push = std::abs(pad.live_value(_axis));
    return format("Ausschlag %d %%  ->  Wirkung %d %%", percent(push),
        percent(push > 0 ? curve_eval(pad.curve(_axis), push) : 0));
}

// A trigger goes one way; a stick both, and its left half mirrors the right.
Rect GamepadCurveView::_plot() const
{
    const double room_x = rect().width - 40 - 10, room_y = rect().height - 22 - 34;
    const double unit = std::min(room_y, _is_trigger() ? room_x : room_x / 2);
    const double width = _is_trigger() ? unit : 2 * unit;
    return {40 + std::floor((room_x - width) / 2), 22, width, unit};
}

Vector2 GamepadCurveView::_on_plot(Vector2 point) const
{
    const Rect plot = _plot();
    const double middle = _is_trigger() ? plot.x : plot.x + plot.width / 2;
    return {middle + point.x * plot.height, plot.bottom() - point.y * plot.height};
}

Vector2 GamepadCurveView::_from_plot(Vector2 at) const
{
    const Rect plot = _plot();
    const double middle = _is_trigger() ? plot.x : plot.x + plot.width / 2;
    return {std::abs(at.x - middle) / plot.height, (plot.bottom() - at.y) / plot.height};
}

void GamepadCurveView::draw(Painter& p)
{
    const Gamepad& pad = tree().keep<Gamepad>();
    const CurvePoints& points = pad.curve(_axis);
    const Rect plot = _plot();
    const double left = _is_trigger() ? 0 : -1;
    TextStyle small = text_style();
    small.size = std::min(0.8 * theme().text.size, 15.0); // two lines below the plot
    small.color = theme().dim;
    constexpr Color GRID{1, 1, 1, 0.12}, BLUE{0.35, 0.7, 1}, ORANGE{1, 0.6, 0.2};

    p.box(plot, {.fill = {0.04, 0.05, 0.08, 0.9}, .border = {1, 1, 1, 0.2}, .border_width = 1});
    for (double x = left + 0.5; x < 1; x += 0.5)
        p.line(_on_plot({x, 0}), _on_plot({x, 1}), GRID);
    for (double y : {0.25, 0.5, 0.75})
        p.line(_on_plot({left, y}), _on_plot({1, y}), GRID);
    p.line(_on_plot({0, 0}), _on_plot({1, 1}), GRID);
    if (!_is_trigger())
        p.line(_on_plot({0, 0}), _on_plot({-1, 1}), GRID);
    if (_axis == 5) {
        p.line(_on_plot({0, 0.5}), _on_plot({1, 0.5}), ORANGE.alpha(0.8), 2);
        TextStyle mark = small;
        mark.color = ORANGE;
        p.text(_on_plot({0.02, 0.52}), "Schuss ab hier", mark);
    }
    p.text({plot.x - 6, plot.bottom() + 4}, "0 %", small, Align::END);
    p.text({plot.x - 6, plot.y + 5}, "100 %", small, Align::END);
    p.text({plot.x, plot.y - 8}, "Wirkung (senkrecht)", small);
    if (_is_trigger()) {
        p.text({plot.x, plot.bottom() + 15}, "nicht gezogen", small);
        p.text({plot.right(), plot.bottom() + 15}, "voll gezogen", small, Align::END);
    } else {
        p.text({plot.x, plot.bottom() + 15}, "links 100 %", small);
        p.text({plot.centre().x, plot.bottom() + 15}, "Ruhe", small, Align::CENTRE);
        p.text({plot.right(), plot.bottom() + 15}, "rechts 100 %", small, Align::END);
    }
    p.text({plot.centre().x, plot.bottom() + 31}, "Ausschlag des Eingangs (waagerecht)", small, Align::CENTRE);

    Painter::Points line;
    for (int i = int(left * 60); i <= 60; ++i)
        line.push_back(_on_plot({i / 60.0, curve_eval(points, i / 60.0)}));
    p.lines(line, theme().accent, 2.5);
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector2 at = _on_plot(points[i]);
        p.disc(at, HANDLE, i + 1 == points.size() ? BLUE : int(i) == _dragged ? WHITE : theme().accent);
        p.ring(at, HANDLE, BLACK.alpha(0.7), 1.5);
        if (int(i) == _dragged)
            p.text({plot.right(), plot.y - 8},
                format("Ausschlag %d %%, Wirkung %d %%", percent(points[i].x), percent(points[i].y)), small,
                Align::END);
    }
    if (const double push = pad.live_value(_axis); push != 0) {
        p.line(_on_plot({push, 0}), _on_plot({push, 1}), BLUE, 1.5);
        p.disc(_on_plot({push, curve_eval(points, push)}), 5, BLUE);
    }
}

bool GamepadCurveView::press(const Press& press)
{
    Gamepad& pad = tree().keep<Gamepad>();
    CurvePoints points = pad.curve(_axis);
    const Vector2 at = _from_plot(press.at);
    double nearest = REACH / _plot().height;
    int found = -1;
    for (std::size_t i = 0; i < points.size(); ++i)
        if (const double distance = (points[i] - at).length(); distance <= nearest) {
            nearest = distance;
            found = int(i);
        }
    const int last = int(points.size()) - 1;
    if (press.button == MouseButton::RIGHT) {
        if (found < 0 || found == last || points.size() <= 2)
            return true;
        points.erase(points.begin() + found);
    } else if (found >= 0) {
        _dragged = found;
        return true;
    } else if (press.twice && points.size() < MAX_POINTS && at.x > MIN_GAP && at.x < points.back().x
        && std::none_of(points.begin(), points.end(), [&](Vector2 p) { return std::abs(p.x - at.x) < MIN_GAP; })) {
        const Vector2 added{std::round(at.x * 100) / 100, std::round(curve_eval(points, at.x) * 100) / 100};
        points.insert(std::find_if(points.begin(), points.end(), [&](Vector2 p) { return p.x > at.x; }), added);
    } else {
        return true;
    }
    pad.curves[std::size_t(pad.curve_of(_axis))] = std::move(points);
    released();
    return true;
}

void GamepadCurveView::move(Vector2 at, Vector2)
{
    if (_dragged < 0)
        return;
    Gamepad& pad = tree().keep<Gamepad>();
    CurvePoints points = pad.curve(_axis);
    const std::size_t i = std::size_t(_dragged);
    if (i >= points.size())
        return;
    const bool is_end = i + 1 == points.size();
    const Vector2 before = i > 0 ? points[i - 1] : Vector2{}, after = is_end ? Vector2{1 + MIN_GAP, 1} : points[i + 1];
    const Vector2 wanted = _from_plot(at);
    const auto rounded = [](double value) { return std::round(value * 100) / 100; };
    points[i] = {rounded(std::clamp(wanted.x, before.x + MIN_GAP, std::max(after.x - MIN_GAP, before.x + MIN_GAP))),
        is_end ? 1 : rounded(std::clamp(wanted.y, before.y, after.y))};
    pad.curves[std::size_t(pad.curve_of(_axis))] = std::move(points);
    changed();
}

void GamepadCurveView::release(const Press&)
{
    if (_dragged >= 0)
        released();
    _dragged = -1;
}
