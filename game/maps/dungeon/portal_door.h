#pragma once

#include "base/random.h"
#include "scene/node3d.h"

#include <vector>

class MeshInstance;
class MovingLeaves;
class PointLight;

// The way home in the arena's wall: an arch whose leaves open when the boss has fallen, and the machines round it that
// appear with it.
class PortalDoor : public Node3D {
public:
    explicit PortalDoor(float width); // of the gap that it fills

    void open(bool is_active, bool at_once = false);

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_leaves();
    void _build_machines();
    void _build_field();
    void _build_arcs();
    void _redraw_arcs();

    const float _width;
    MovingLeaves* _leaves = nullptr;
    Node3D* _machines = nullptr;
    MeshInstance* _field = nullptr;
    PointLight* _light = nullptr;
    MeshInstance* _pulsing[2] = {}; // cables and caps
    std::vector<Node3D*> _arcs;     // pieces of lightning, four each
    bool _is_active = false;
    double _until_arcs = 0;
    Random _random; // only for the eye
};
