#pragma once

#include "base/random.h"
#include "scene/node3d.h"

class DungeonKit;
class MovingLeaves;
class PointLight;
class MeshInstance;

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
    void set_portal(bool is_active, bool at_once = false);

private:
    void ready() override;
    void frame(double seconds) override;
    void _pillars(DungeonKit& kit);
    void _cover(DungeonKit& kit);
    void _gallery(DungeonKit& kit, float start, float ramp_end, float end);
    void _gallery_slab(DungeonKit& kit, float from, float to, float low, float high);
    void _wall_details(DungeonKit& kit);
    void _floor_details(DungeonKit& kit);
    void _ceiling(DungeonKit& kit);
    Node3D& _chamber(const Cut& cut, const char* name, float depth, float height);
    void _boss_gate();
    void _portal_door();
    void _portal_machines(Node3D& chamber);
    void _redraw_arcs();
    void _wall_vents(DungeonKit& kit);

    MovingLeaves* _gate = nullptr;
    MovingLeaves* _portal = nullptr;
    MeshInstance* _field = nullptr;
    PointLight* _portal_light = nullptr;
    MeshInstance* _pulsing[2] = {}; // cables and caps
    std::vector<Node3D*> _arcs;     // pieces of lightning, four each
    bool _is_boss_gate_open = false, _is_portal_active = false;
    double _until_arcs = 0;
    Random _random; // only for the eye
};
