#pragma once

#include "base/color.h"
#include "base/owned.h"
#include "math/vector3.h"

#include <string>

class Node;
class Node3D;

// A box that people wear among their badges, and what it makes of their shots. Everybody learns of it by a word in the
// badges' text: "holo=hologramm_shock:1".
struct HoloGenerator {
    std::string item; // empty: none is worn
    bool is_on = false;

    static HoloGenerator read(std::string_view badges);
    std::string written() const; // with a blank before it, to follow the badges

    Owned<Node3D> build_box(Color team_color) const; // as large as a badge, its front at +z

    // Light beside its bearer's shots and grenades. It hurts nobody.
    bool shocks(const Node& anywhere) const;
    static void follow_shot(Node& world, Vector3 from, Vector3 to, Color color);
};
