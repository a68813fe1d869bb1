#pragma once

#include "game/maps/town/grass_plants.h"
#include "math/noise.h"
#include "math/vector2.h"
#include "scene/node3d.h"
#include "scene/task.h"

class Random;
class Walker;

// Hills with everything that grows low, to judge how it looks and what it costs: F1 stops the wind, F2 hides the
// plants.
//
//     wendelmoor --scene vegetation -- --density=0.5 --cam=x,above ground,z,yaw,pitch --shot=wiese.png --wait=200
class VegetationPreview : public Node3D {
public:
    VegetationPreview();

private:
    struct Kind;
    static const Kind KINDS[];

    void ready() override;
    void frame(double seconds) override;
    void _make_air();
    void _lay_ground();
    void _strew_things();
    void _strew(Random& random, GrassPlants::Plant first, int models, int count, bool are_rocks);
    void _plant();
    void _plant(const Kind& kind, int column, int row);
    void _add_walker();
    void _remember(const std::string& thing, Vector2 place);
    void _blow(bool on);
    Task<> _measure(int rounds);

    double _height_at(double x, double z) const;
    Vector3 _normal_at(double x, double z) const;
    bool _is_taken(Vector2 place) const;

    const Noise _hills{5, 0.012, 3}, _bumps{9, 0.11};
    struct Circle {
        Vector2 centre;
        double radius;
    };
    std::vector<Circle> _taken;
    Node3D& _plants;
    Walker* _walker = nullptr;
    std::string _points; // the first of each thing
    double _density = 1;
    std::size_t _count = 0;
    bool _has_wind = true;
};
