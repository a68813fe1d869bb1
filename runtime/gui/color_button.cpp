#include "gui/color_button.h"

#include "base/color_text.h"
#include "base/hsv.h"
#include "gui/containers.h"
#include "gui/painter.h"
#include "gui/screen.h"
#include "gui/text_field.h"

#include <SDL2/SDL_scancode.h>
#include <algorithm>

namespace {

constexpr double SIDE = 180, HUE_WIDTH = 22, GAP = 10;
constexpr double STEP = 0.05; // of a key

// Where it is pressed and pulled, as shares of its size.
class Area : public Kind<Area> {
public:
    using Paint = void (*)(Painter&, const Hsv&);
    using Place = Vector2 (*)(const Hsv&);
    Area(const Hsv& color, double width, Paint paint, Place place) : _color(color), _paint(paint), _place(place)
    {
        size(width, SIDE).mouse(Mouse::TAKES).focusable(true);
    }
    Signal<Vector2> pulled;

    void draw(Painter& painter) override
    {
        _paint(painter, _color);
        if (has_focus() && screen()->shows_focus())
            painter.frame({-4, -4, rect().width + 8, rect().height + 8}, theme().accent, 2, 2);
    }
    bool key(const Key& key) override
    {
        const Vector2 before = _place(_color);
        switch (key.code) {
        case SDL_SCANCODE_LEFT: move((before - Vector2{STEP, 0}) * rect().size(), {}); break;
        case SDL_SCANCODE_RIGHT: move((before + Vector2{STEP, 0}) * rect().size(), {}); break;
        case SDL_SCANCODE_UP: move((before - Vector2{0, STEP}) * rect().size(), {}); break;
        case SDL_SCANCODE_DOWN: move((before + Vector2{0, STEP}) * rect().size(), {}); break;
        case SDL_SCANCODE_RETURN: screen()->close_popup(); return true;
        default: return false;
        }
        return key.repeat || (_place(_color) - before).length() > 1e-6; // at the edge they go on to what lies there
    }
    bool press(const Press& press) override
    {
        move(press.at, {});
        return true;
    }
    void move(Vector2 at, Vector2) override
    {
        pulled({std::clamp(at.x / rect().width, 0.0, 1.0), std::clamp(at.y / rect().height, 0.0, 1.0)});
    }

private:
    const Hsv& _color;
    const Paint _paint;
    const Place _place;
};

Vector2 place_of_shade(const Hsv& color) { return {color.saturation, 1 - color.value}; }
Vector2 place_of_hue(const Hsv& color) { return {0, color.hue / 6}; }

void paint_shades(Painter& p, const Hsv& color)
{
    constexpr int STRIPS = 45;
    constexpr double WIDE = SIDE / STRIPS;
    for (int i = 0; i < STRIPS; i++)
        p.gradient({i * WIDE, 0, WIDE, SIDE}, Hsv{color.hue, (i + 0.5) / STRIPS, 1}.color(), BLACK);
    const Vector2 at{color.saturation * SIDE, (1 - color.value) * SIDE};
    p.ring(at, 7, BLACK, 2);
    p.ring(at, 6, WHITE, 2);
}

void paint_hues(Painter& p, const Hsv& color)
{
    for (int i = 0; i < 6; i++)
        p.gradient({0, i * SIDE / 6, HUE_WIDTH, SIDE / 6}, Hsv{double(i), 1, 1}.color(), Hsv{i + 1.0, 1, 1}.color());
    p.frame({-2, color.hue * SIDE / 6 - 3, HUE_WIDTH + 4, 6}, WHITE, 2, 2);
}

class ColorChoice : public Kind<ColorChoice, Panel> {
public:
    explicit ColorChoice(Color color) : Kind(GAP), _color(Hsv::of(color))
    {
        Row& areas = add<Row>(GAP);
        areas.add<Area>(_color, SIDE, paint_shades, place_of_shade).pulled.connect(*this, [this](Vector2 at) {
            _choose({_color.hue, at.x, 1 - at.y});
        });
        areas.add<Area>(_color, HUE_WIDTH, paint_hues, place_of_hue).pulled.connect(*this, [this](Vector2 at) {
            _choose({at.y * 6, _color.saturation, _color.value});
        });
        add(_digits, color_text(color)).longest(6).on_change([this] {
            Color written;
            if (_digits->text().size() == 6 && read_color(_digits->text(), written)) {
                _color = Hsv::of(written);
                changed(written);
            }
        });
        _digits->on_enter([this] { screen()->close_popup(); });
    }
    Signal<Color> changed;
    Signal<> closed;

private:
    void leave_world() override { closed(); }
    void _choose(const Hsv& color)
    {
        _color = color;
        _digits->text(color_text(color.color()));
        changed(color.color());
    }

    Hsv _color; // kept as such: grey and black would forget their hue
    TextField* _digits = nullptr;
};

} // namespace

ColorButton& ColorButton::on_choose(Function<void(Color)> then)
{
    chosen.connect(*this, std::move(then));
    return *this;
}

void ColorButton::activate()
{
    pressed();
    auto choice = make<ColorChoice>(_color);
    choice->theme(theme()).text_style(text_style());
    choice->changed.connect(*this, [this](Color color) { _color = color; });
    choice->closed.connect(*this, [this] { chosen(_color); });
    ColorChoice& shown = *choice;
    screen()->open_popup(std::move(choice), *this);
    shown.find<Area>()->grab_focus();
}

void ColorButton::draw(Painter& painter)
{
    const Rect all{0, 0, rect().width, rect().height};
    painter.box(all.grown(-4), {.fill = is_enabled() ? _color : _color.faded(0.4), .radius = 2});
}
