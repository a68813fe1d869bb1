#pragma once

#include "scene/node3d.h"

class DungeonKit;
class MovingLeaves;
class PortalDoor;

// The end boss's command centre, in the hall at the corridor's end: cover, galleries, the boss's chamber behind its
// gate and the portal behind its door. Angles run from the hall's doorway (0) over the portal (90°) to the boss gate
// (180°).
class DungeonArena : public Node3D {
public:
    struct Cut { // in the hall's wall
        double angle, half_width;
    };
    // The middles of the wall's pieces that are left out, not quite right angles.
    static constexpr Cut PORTAL_CUT{1.5898, 0.168}, BOSS_CUT{3.141592653589793, 0.168};
    static constexpr float RADIUS = 25, WALL_HEIGHT = 12;
    static constexpr double GATE_TIME = 6;

    explicit DungeonArena(Vector3 middle);

    void set_boss_gate(bool is_open, bool at_once = false);
    bool is_boss_gate_open() const { return _is_boss_gate_open; }
    PortalDoor* portal = nullptr;

private:
    void ready() override;
    void _pillars(DungeonKit& kit);
    void _cover(DungeonKit& kit);
    void _gallery(DungeonKit& kit, float start, float ramp_end, float end);
    void _gallery_slab(DungeonKit& kit, float from, float to, float low, float high);
    void _wall_details(DungeonKit& kit);
    void _floor_details(DungeonKit& kit);
    void _ceiling(DungeonKit& kit);
    Node3D& _chamber(const Cut& cut, const char* name, float depth, float height);
    void _boss_gate();
    void _wall_vents(DungeonKit& kit);

    MovingLeaves* _gate = nullptr;
    bool _is_boss_gate_open = false;
};
