#pragma once

#include "base/color.h"
#include "math/vector3.h"

class Node;

// Short sights: a pellet in flight, an explosion, sparks where somebody arrives. Each is built below `parent`, which is
// as a rule the world, and goes by itself. Without a display none of them does anything.
class Effects {
public:
    struct BbShot {
        Vector3 from, to;
        Color color = WHITE;
        bool did_hit = true;
        bool is_ballistic = false; // a pistol's keeps its glow when it misses and drops
        bool is_own = false;       // seen from behind: a smaller flash
    };
    static void bb(Node& parent, const BbShot& shot);
    static void land_bb(Node& parent, Vector3 point, Vector3 direction, Color color, bool did_hit = true);
    static int bouncing_bbs(Node& parent);
    static void bounce_bb(Node& parent, Vector3 point, Vector3 direction, Color color);

    static void grenade_bbs(Node& parent, Vector3 point, Color color = WHITE);
    static void explosion(Node& parent, Vector3 point);
    static void shimmer(Node& parent, Vector3 point, Color color);
    static void level_up(Node& figure, Color color, bool is_own);
    static void laser(Node& parent, Vector3 from, Vector3 to, Color color, double seconds, float thickness);
};
