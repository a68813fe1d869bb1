#pragma once

#include "base/color.h"

// Cut and colours of a festive robe: for a man a belted coat, for a woman a long gown.
struct RobeStyle {
    bool is_open = false; // at the front
    Color base, trim, collar, accent, belt, inner;
    float hem;    // height above the soles
    float radius; // of the skirt there
    bool has_pattern = false;
    int stripes = 0;
    bool glows = false;   // what is blue on it
    bool sits = false;    // the skirt's front follows the thighs
    bool strides = false; // its back follows the legs, too
    bool has_collar = true;
};

const RobeStyle& robe_style(int robe, bool is_male); // counted as looks count robes
