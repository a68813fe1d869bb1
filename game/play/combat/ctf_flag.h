#pragma once

#include "scene/node3d.h"

class CtfPoint;
class HpBar;
class Label3D;
class MeshInstance;
class Visual;

// What one sees of a capture point: a flag in the colour of who holds it, a light above it for those far away, a ring
// on the ground for those who want to take it, and the time until it is given back.
class CtfFlag : public Node3D {
public:
    explicit CtfFlag(CtfPoint& point);
    void show_owner();

private:
    void ready() override;
    void frame(double seconds) override;
    void _stand_on_ground();
    void _show_reset();
    void _clear_view();

    CtfPoint& _point;
    bool _stands = false;
    bool _is_indoors = false; // its name hangs lower there
    std::vector<Visual*> _coloured;
    Node3D* _banner = nullptr;
    Visual* _beam = nullptr;
    HpBar* _clock = nullptr;
    Label3D* _title = nullptr;
};
