#pragma once

#include "game/looks/clothing/garment.h"

// A pair of boots round feet and calves: a sole with a welt, leather below the ankle, cloth above, laces. Coloured by
// corner.
struct BootColors {
    Color suede, nylon, sole, lace;
};
inline constexpr BootColors BOOT_COLORS[] = {
    {{0.08, 0.08, 0.09}, {0.12, 0.12, 0.13}, {0.025, 0.025, 0.03}, {0.05, 0.05, 0.05}},
    {{0.72, 0.62, 0.45}, {0.53, 0.43, 0.25}, {0.46, 0.38, 0.27}, {0.62, 0.54, 0.38}},
};

struct Boots {
    static constexpr float TOP = 0.26f; // of the shaft
    Surface leather, laces;             // the colours' alpha: how rough they are
};
Boots make_boots(const BodyMesh& body, const BootColors& colors);
Surface make_socks(const BodyMesh& body, int color); // of BOOT_COLORS

// How far the soles reach below the bare feet: by that much the figure stands higher.
inline constexpr float SOLE_RAISE = 0.035f;
constexpr float boot_raise(int boots) { return boots >= 0 ? SOLE_RAISE : 0; }
