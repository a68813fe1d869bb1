#pragma once

#include "base/random.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "math/transform.h"
#include "scene/node3d.h"

class DungeonKit;
struct Surface;

// What dresses the bare tunnel: steel plates and stripes along its walls, ribs, pipes, cables, signs, barrels and what
// people once wrote. Always the same, since one bumps into some of it.
class DungeonDecor : public Node3D {
public:
    explicit DungeonDecor(const DungeonPath& path);
    ~DungeonDecor() override;

    static constexpr double SECTION = 54; // metres; what stands in one lies below a node of its own
    const std::vector<Node3D*>& sections() const { return _sections; }

private:
    void ready() override;
    DungeonKit& _kit_at(double arc);
    void _clad_walls();
    Surface _stripes(double from, double to, float side) const;
    void _stations();
    void _rib(DungeonKit& kit, double arc);
    void _chain(DungeonKit& kit);
    void _barrels(DungeonKit& kit, float side);
    void _sign(DungeonKit& kit, float side);
    void _steam(Node3D& section, Vector3 place);
    void _pipes(); // and cables
    void _fittings();
    double _last_served() const;
    bool _is_served(double arc) const;

    // x to the left of who walks towards the arena, z his way. With a side it fits that wall, not the middle.
    Transform _frame(double arc, float wall = 0) const;
    float _side() { return _random.share() < 0.5 ? 1 : -1; }

    const DungeonPath& _path;
    Random _random{424242};
    std::vector<Node3D*> _sections;
    std::vector<Owned<DungeonKit>> _kits; // while it is built
};
