#include "game/looks/clothing/robe_styles.h"

#include "math/scalar.h"

static constexpr Color FUR{0.95, 0.95, 0.92}, GOLD{0.72, 0.5, 0.12}, CREAM{0.84, 0.82, 0.74}, BRASS{0.55, 0.45, 0.2},
    STEEL{0.55, 0.55, 0.58}, BRIGHT_GOLD{0.85, 0.62, 0.15}, DARK_GOLD{0.5, 0.35, 0.08}, INK{0.04, 0.04, 0.05},
    SNOW{0.95, 0.96, 0.98}, ICE{0.15, 0.5, 1.0};
static constexpr Color NIGHT_BLUE{0.07, 0.11, 0.26}, WINE{0.3, 0.04, 0.07}, BLACKISH{0.05, 0.05, 0.06},
    PURPLE{0.28, 0.05, 0.38}, ROYAL_BLUE{0.05, 0.15, 0.45}, EMERALD{0.03, 0.3, 0.16}, DEEP_RED{0.32, 0.02, 0.04};

static constexpr RobeStyle MEN[] = {
    {false, {0.62, 0.03, 0.04}, FUR, FUR, GOLD, {0.05, 0.05, 0.05}, {0.32, 0.05, 0.06}, 0.3f, 0.3f},
    {true, {0.62, 0.03, 0.04}, FUR, FUR, GOLD, {0.05, 0.05, 0.05}, {0.32, 0.05, 0.06}, 0.3f, 0.3f},
    {true, NIGHT_BLUE, {0.3, 0.22, 0.14}, {0.3, 0.22, 0.14}, BRASS, INK, CREAM, 0.22f, 0.28f},
    {true, WINE, {0.25, 0.18, 0.12}, {0.25, 0.18, 0.12}, BRASS, INK, CREAM, 0.22f, 0.28f},
    {true, BLACKISH, {0.35, 0.34, 0.33}, {0.35, 0.34, 0.33}, STEEL, INK, CREAM, 0.22f, 0.28f},
    {false, PURPLE, FUR, FUR, BRIGHT_GOLD, DARK_GOLD, CREAM, 0.12f, 0.34f},
    {false, ROYAL_BLUE, FUR, FUR, BRIGHT_GOLD, DARK_GOLD, CREAM, 0.12f, 0.34f},
    {false, EMERALD, FUR, FUR, BRIGHT_GOLD, DARK_GOLD, CREAM, 0.12f, 0.34f},
    {true, DEEP_RED, FUR, FUR, BRIGHT_GOLD, {0.05, 0.04, 0.04}, {0.06, 0.18, 0.55}, 0.08f, 0.34f},
    {false, SNOW, ICE, ICE, ICE, ICE, SNOW, 0.12f, 0.34f, false, 14, true},
};
static constexpr Color WHITE_CLOTH{0.93, 0.94, 0.96}, PALE{0.62, 0.76, 0.92};
static constexpr RobeStyle WOMEN[] = {
    {false, WHITE_CLOTH, GOLD, GOLD, GOLD, {}, PALE, 0.1f, 0.36f, true},
    {true, WHITE_CLOTH, GOLD, GOLD, GOLD, {}, PALE, 0.1f, 0.36f, true},
    {false, NIGHT_BLUE, BRASS, CREAM, BRASS, {}, CREAM, 0.05f, 0.36f},
    {false, WINE, BRASS, CREAM, BRASS, {}, CREAM, 0.05f, 0.36f},
    {false, BLACKISH, STEEL, CREAM, STEEL, {}, CREAM, 0.05f, 0.36f},
    {false, PURPLE, BRIGHT_GOLD, BRIGHT_GOLD, BRIGHT_GOLD, {}, CREAM, 0, 0.46f, true},
    {false, ROYAL_BLUE, BRIGHT_GOLD, BRIGHT_GOLD, BRIGHT_GOLD, {}, CREAM, 0, 0.46f, true},
    {false, EMERALD, BRIGHT_GOLD, BRIGHT_GOLD, BRIGHT_GOLD, {}, CREAM, 0, 0.46f, true},
    {false, DEEP_RED, FUR, FUR, FUR, {}, {0.06, 0.18, 0.55}, 0.03f, 0.36f},
    {false, SNOW, ICE, SNOW, ICE, {}, SNOW, 0.03f, 0.3f, false, 14, true, true},
};

const RobeStyle& robe_style(int robe, bool is_male) { return (is_male ? MEN : WOMEN)[clamp(robe, 0, 9)]; }
