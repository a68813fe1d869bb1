#include "game/core/themes.h"

namespace {

constexpr Color ACCENT = hex(0xf0a23a), DIM = hex(0xa8702a), FILL = hex(0x1f262e), HOVER = hex(0x2c3640),
                PRESSED = hex(0x151a20), MAIN = hex(0x9a5a14), MAIN_HOVER = hex(0xb86d1b);
constexpr Color FIELD{0.04, 0.05, 0.08, 0.92}, WARM{1.0, 0.93, 0.6};

Theme for_touch(Theme theme)
{
    theme.text.size = 28;
    theme.row_height = 56;
    theme.check_size = 40;
    theme[Theme::HANDLE].radius *= 2;
    return theme;
}

Theme with_menu_look(Theme theme)
{
    theme[Theme::BUTTON] = {
        .padding = {12, 6},
        .radius = 4,
        .normal = {FILL, DIM, 2, ACCENT},
        .hover = {HOVER, ACCENT, 2, WARM},
        .pressed = {PRESSED, DIM, 2, {0.9, 0.75, 0.3}},
        .focus = {HOVER, ACCENT, 2, WARM},
        .disabled = {{0.2, 0.12, 0.12}, {0.4, 0.35, 0.25}, 2, {0.6, 0.55, 0.45}},
    };
    theme[Theme::PRIMARY] = theme[Theme::BUTTON];
    theme[Theme::PRIMARY].normal = {MAIN, ACCENT, 2, {1.0, 0.97, 0.9}};
    theme[Theme::PRIMARY].hover = {MAIN_HOVER, ACCENT, 2, WHITE};
    theme[Theme::PRIMARY].pressed.text = {0.95, 0.9, 0.8};
    theme[Theme::PRIMARY].focus = {MAIN_HOVER, ACCENT, 2, WHITE};
    theme[Theme::CHECK].normal.text = ACCENT;
    theme[Theme::FIELD] = {
        .padding = {10, 6},
        .radius = 4,
        .normal = {FIELD, DIM, 2, CLEAR},
        .hover = {FIELD, ACCENT, 2, CLEAR}, // drop-downs
        .focus = {FIELD, ACCENT, 3, CLEAR},
        .disabled = {FIELD.faded(0.5), DIM.faded(0.5), 2, hex(0x6c7179)},
    };
    return theme;
}

} // namespace

const Theme& game_theme(bool touch)
{
    static const Theme desk = Theme::standard(), fingers = for_touch(desk);
    return touch ? fingers : desk;
}

const Theme& quest_theme(bool touch)
{
    static const auto in_brown = [](Theme theme) {
        theme[Theme::WINDOW].normal.fill = {0.12, 0.085, 0.05, 0.99};
        return theme;
    };
    static const Theme desk = in_brown(game_theme(false)), fingers = in_brown(game_theme(true));
    return touch ? fingers : desk;
}

const Theme& menu_theme(bool touch)
{
    static const Theme desk = with_menu_look(game_theme(false)), fingers = with_menu_look(game_theme(true));
    return touch ? fingers : desk;
}
