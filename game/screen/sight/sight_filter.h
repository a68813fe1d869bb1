#pragma once

#include "math/vector3.h"
#include "render/screen_filter.h"

#include <vector>

enum class SightMode { OFF, NIGHT, THERMAL, ENEMY, LAST = ENEMY };

// What jammers do to the picture.
struct Jamming {
    struct Glare {
        Vector3 place;
        float size; // its radius, in heights of the picture
        bool is_dome;
    };
    std::vector<Glare> glares; // the largest first
    bool is_in_dome = false;
};

// The picture that goggles make of what the camera sees. Colours of SightPaint mean heat and glow to it. Each mode is a
// program of its own: software renderers run through both sides of every "if".
class SightFilter : public ScreenFilter {
public:
    static constexpr std::size_t MOST_GLARES = 8;
    static constexpr Color NAME{0, 1, 1}; // what is written so can be read in the picture of heat

    SightFilter();
    void show(SightMode mode, bool has_rim = false, const Jamming& jamming = {});
};
