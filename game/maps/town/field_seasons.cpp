#include "game/maps/town/field_seasons.h"

#include <algorithm>
#include <iterator>

FieldKind field_named(std::string_view name)
{
    constexpr std::string_view NAMES[]
        = {"wiese", "wald", "korn", "mais", "ruebe", "raps", "sonnenblumen", "blumen", "acker"};
    return static_cast<FieldKind>(std::find(std::begin(NAMES), std::end(NAMES), name) - std::begin(NAMES));
}

const FieldSeason& field_season(FieldKind kind, int date)
{
    using enum FieldCard;
    constexpr Color GREEN{0.36, 0.47, 0.19}, STRAW{0.66, 0.55, 0.32}, EARTH{0.33, 0.25, 0.17};
    // In the order of FieldKind, each from New Year on. Of meadows: the flowers between their grass.
    static const std::vector<FieldSeason> YEARS[] = {
        {{101, DRY_STALKS, 0.9f}, {401, SPRING_FLOWERS, 0.45f}, {521, LUPINS, 0.8f}, {706, POPPIES, 0.75f},
            {811, HEATHER, 0.5f}, {1021, DRY_STALKS, 0.9f}},
        {{101, DRY_FERN}, {405, FERN}, {1110, DRY_FERN}},
        {{101, STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.5), 0.05f}, {301, YOUNG_CORN, 0.3f, EARTH.mixed(GREEN, 0.45), 0.05f},
            {401, YOUNG_CORN, 0.45f, GREEN, 0.2f}, {426, GREEN_CORN, 0.95f, {0.42, 0.50, 0.25}, 0.36f},
            {701, RIPE_CORN, 1.0f, {0.70, 0.56, 0.29}, 0.4f}, {921, STUBBLE, 0.36f, STRAW, 0.08f},
            {1021, YOUNG_CORN, 0.2f, EARTH.mixed(GREEN, 0.4), 0.05f},
            {1201, STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.5), 0.05f}},
        {{101, MAIZE_STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.4), 0.05f}, {411, RAPE, 1.1f, {0.74, 0.66, 0.12}, 0.45f},
            {606, MAIZE, 1.15f, {0.25, 0.36, 0.13}, 0.5f}, {1021, MAIZE_STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.4), 0.05f}},
        {{101, KALE, 0.4f, {0.22, 0.27, 0.19}, 0.1f}, {421, BEET, 0.5f, {0.27, 0.34, 0.15}, 0.1f},
            {611, BEET, 0.7f, {0.22, 0.33, 0.13}, 0.2f}, {911, PUMPKINS, 0.62f, {0.32, 0.31, 0.16}, 0.06f},
            {1106, KALE, 0.4f, {0.22, 0.27, 0.19}, 0.1f}},
        {{101, KALE, 0.34f, EARTH.mixed(GREEN, 0.3), 0.05f}, {411, RAPE, 1.15f, {0.74, 0.66, 0.12}, 0.45f},
            {611, GREEN_RAPE, 1.1f, {0.36, 0.35, 0.17}, 0.35f}, {801, STUBBLE, 0.36f, STRAW, 0.08f},
            {911, KALE, 0.42f, EARTH.mixed(GREEN, 0.3), 0.05f}},
        {{101, MAIZE_STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.4), 0.05f}, {421, CLOVER, 0.65f, {0.40, 0.42, 0.25}, 0.2f},
            {621, SUNFLOWERS, 1.25f, {0.58, 0.50, 0.15}, 0.55f},
            {1011, MAIZE_STUBBLE, 0.4f, EARTH.mixed(STRAW, 0.4), 0.05f}},
        {{101, STUBBLE, 0.36f, EARTH.mixed(STRAW, 0.5), 0.05f}, {326, TULIPS, 0.5f, {0.80, 0.30, 0.20, 0}, 0.2f},
            {521, LUPINS, 0.95f, {0.36, 0.32, 0.44}, 0.3f}, {801, POPPIES, 0.9f, {0.48, 0.44, 0.24}, 0.3f},
            {1011, STUBBLE, 0.36f, EARTH.mixed(STRAW, 0.5), 0.05f}},
        {{101, YOUNG_CORN, 0.24f}, {411, GREEN_CORN, 0.95f, {0.42, 0.50, 0.25}, 0.36f},
            {701, RIPE_CORN, 1.0f, {0.70, 0.56, 0.29}, 0.4f}, {901, YOUNG_CORN, 0.24f}},
    };
    const std::vector<FieldSeason>& year = YEARS[static_cast<int>(kind)];
    return *std::prev(std::upper_bound(
        year.begin() + 1, year.end(), date, [](int day, const FieldSeason& season) { return day < season.from; }));
}
