#pragma once

#include "base/color.h"
#include "base/owned.h"

#include <string>

class Node3D;

// A box that people wear among their badges, and what it makes of their shots. Everybody learns of it by a word in the
// badges' text: "holo=hologramm_shock:1".
struct HoloGenerator {
    std::string item; // empty: none is worn
    bool is_on = false;

    static HoloGenerator read(std::string_view badges);
    std::string written() const; // with a blank before it, to follow the badges

    Owned<Node3D> build_box(Color team_color) const; // as large as a badge, its front at +z
};
