#include "game/screen/windows/char_portrait.h"

#include "base/text.h"
#include "game/core/bb_numbers.h"
#include "game/core/teams.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/holo_light.h"
#include "game/screen/windows/figure_studio.h"
#include "gui/gui.h"
#include "gui/painter.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static constexpr double PORTRAIT = 112, MARGIN = 20, RING = 5;

// The picture, its ring and the place for the level; pressed only inside the circle.
class CharPortrait::Frame : public Kind<Frame> {
public:
    explicit Frame(CharPortrait& portrait) : _portrait(portrait)
    {
        size(PORTRAIT, PORTRAIT);
        mouse(Mouse::TAKES).pointer(Pointer::HAND);
        tooltip("Charfenster (C)");
    }
    void draw(Painter& p) override
    {
        const Vector2 centre{PORTRAIT / 2, PORTRAIT / 2};
        const Color team = Teams::color(_portrait._player.team);
        _image.texture = _portrait._studio->chip_texture;
        _image.width = _portrait._studio->width;
        _image.height = _portrait._studio->height;
        _image.upside_down = true;
        if (_image.texture)
            p.picture(_image, {0, 0, PORTRAIT, PORTRAIT}, WHITE, PORTRAIT / 2);
        p.ring(centre, (PORTRAIT - RING) / 2, BLACK.alpha(0.7), RING + 3);
        p.ring(centre, (PORTRAIT - RING) / 2, team, RING);
        p.disc({100, 100}, 16, {0.05, 0.05, 0.08, 0.9});
        p.ring({100, 100}, 16, theme().heading, 2);
    }
    bool press(const Press& press) override
    {
        const bool is_inside = (press.at - Vector2{PORTRAIT / 2, PORTRAIT / 2}).length() <= PORTRAIT / 2;
        if (is_inside && press.button == MouseButton::LEFT)
            _portrait.pressed();
        return is_inside;
    }

private:
    CharPortrait& _portrait;
    Image _image;
};

CharPortrait::CharPortrait(PlayerCharacter& player) : Layer(21, "CharPortrait"), _player(player)
{
    Node& self = *this;
    _studio = &self.add<FigureStudio>(FigureStudio::FACE, 256, 256);
    add(_frame, *this).pin(At::TOP_LEFT, MARGIN, MARGIN);
    _frame->add(_level)
        .size(36, 28)
        .centre()
        .font(18)
        .color(theme().heading)
        .outline(6, BLACK)
        .pin(At::TOP_LEFT, 82, 86);
    add(_health, WHITE, BLACK.alpha(0.65), 2).size(176, 20).pin(At::TOP_LEFT, MARGIN, MARGIN + PORTRAIT + 8);
    _health->add(_health_text).centre().font(14).outline(5).fill();
    player.dress_changed.connect(*this, &CharPortrait::refresh);
    refresh();
}

void CharPortrait::refresh()
{
    const CharacterFigure::Wish wish = PlayerLook::wish_of(_player);
    const bool has_shock_holo = HoloLight::is_of_shock_kind(_player, HoloGenerator::read(_player.patch_text));
    _studio->show(wish).wear_badges(Andenken::of(_player), _player.patch_text, bb_color(_player.team), has_shock_holo);
    _studio->update = OffscreenView::ONCE;
}

bool CharPortrait::contains_point(Vector2 point) const
{
    return (point - Vector2{MARGIN + PORTRAIT / 2, MARGIN + PORTRAIT / 2}).length() <= PORTRAIT / 2;
}

// From red over yellow to green.
Color CharPortrait::bar_color(double share)
{
    const double hue = std::clamp(share, 0.0, 1.0) * 0.33 * 6, value = 0.9, low = value * (1 - 0.85);
    const double rising = value * (1 - 0.85 * (1 - hue)), falling = value * (1 - 0.85 * (hue - 1));
    return hue < 1 ? Color{value, rising, low} : Color{falling, value, low};
}

void CharPortrait::frame(double seconds)
{
    const int most = std::max(_player.health.max_health(), 1), health = std::max(_player.state.health, 0);
    const double wanted = std::clamp(double(health) / most, 0.0, 1.0);
    if (_shown < 0)
        _shown = wanted;
    _shown
        = move_toward(_shown, wanted, std::max(0.6 * seconds, std::abs(wanted - _shown) * std::min(8 * seconds, 1.0)));
    _health->value(_shown).tint(bar_color(_shown));
    _health_text->text(format("%d / %d", health, most));
    _level->text(std::to_string(_player.state.level));
}
