#pragma once

#include "base/color.h"

#include <string_view>
#include <vector>

// Pictures in "textures/feld.png", in its order.
enum class FieldCard {
    GRASS,
    DRY_GRASS,
    SPRING_FLOWERS,
    LUPINS,
    POPPIES,
    HEATHER,
    DRY_STALKS,
    YOUNG_CORN,
    GREEN_CORN,
    RIPE_CORN,
    STUBBLE,
    MAIZE,
    MAIZE_STUBBLE,
    BEET,
    KALE,
    PUMPKINS,
    RAPE,
    GREEN_RAPE,
    SUNFLOWERS,
    TULIPS, // of three colours
    FERN = TULIPS + 3,
    DRY_FERN,
    BRAMBLE,
    DRY_BRAMBLE,
    LITTER,
    CLOVER,
    TURF,
    DAISIES, // and what follows: a hand high
    CROCUSES,
    SNOWDROPS,
    // Beds, a row of four for each season.
    SAGE,
    MARGUERITES,
    ROSES,
    PANSIES,
    ASTERS,
    CONEFLOWERS,
    DAHLIAS,
    MARIGOLDS,
    SEED_HEADS,
    WITHERED,
    HIPS,
    WINTER_HEATH,
    DAFFODILS,
    MIXED_TULIPS,
    YOUNG_ROSES,
    FORGET_ME_NOTS,
    COUNT
};
inline constexpr int FIELD_ROWS = 12; // of the picture

enum class FieldKind { MEADOW, WOOD, CORN, MAIZE, BEET, RAPE, SUNFLOWERS, FLOWERS, PLOUGHED, COUNT };
FieldKind field_named(std::string_view name); // COUNT: none

// What stands in a field from a day on.
struct FieldSeason {
    int from; // month * 100 + day
    FieldCard card;
    float height = 1;   // metres
    Color tone = WHITE; // of the whole field from afar
    float dense = 0;    // metres above the ground, below which one sees no earth between the stalks
};
const FieldSeason& field_season(FieldKind kind, int date);
