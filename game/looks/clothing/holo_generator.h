#pragma once

#include "base/color.h"
#include "base/owned.h"

#include <string>

class Node3D;

// A box that people wear among their badges. Everybody learns of it by a word in the badges' text:
// "holo=hologramm_shock:1". What it does beside shots is in holo_light.h.
struct HoloGenerator {
    std::string item; // empty: none is worn
    bool is_on = false;

    static HoloGenerator read(std::string_view badges);
    std::string written() const; // with a blank before it, to follow the badges

    // As large as a badge, its front at +z; one that shocks has a ring more.
    Owned<Node3D> build_box(Color team_color, bool shocks) const;
};
