#pragma once

#include "base/random.h"
#include "base/shared.h"
#include "scene/group.h"
#include "scene/node3d.h"

class DayCycle;
class Label3D;
class Mesh;
struct Constellation;
struct Material;

// One figure in the real sky, drawn for this player alone: faint lines, glints that run along them, its name.
class ConstellationFigure : public Node3D {
public:
    ConstellationFigure(const DayCycle& day, const Constellation& figure, double hold = 8);

    static Vector3 center_direction(const DayCycle& day, const Constellation& figure);
    static constexpr double FADE_IN = 2.5, FADE_OUT = 3;

private:
    void ready() override;
    void frame(double seconds) override;
    void _draw_lines();
    void _draw_glints();
    void _place_label(Vector3 centre, double extent);

    struct Path {
        std::vector<Vector3> points; // on a sphere round the eye
        double length = 0;           // metres
        double phase = -1;
        Vector3 at(double metres) const;
    };

    const DayCycle& _day;
    const Constellation& _figure;
    const double _hold;
    double _time = 0, _until_lines = 0;
    std::vector<Path> _paths;
    Shared<Material> _material;
    Shared<Mesh> _lines, _glints;
    Label3D* _label = nullptr;
    Random _random;
};

// The souvenir's effect: one figure after another, as long as it lasts and the night is dark.
class Sternbilder : public Node3D {
public:
    explicit Sternbilder(const DayCycle& day);

    // Starts it in the player's world, or gives the running one its new end.
    static void start_for(Node& world, double seconds, bool quiet = false);
    void start_auto(double seconds, bool quiet = false);

private:
    void frame(double seconds) override;
    std::vector<const Constellation*> _eligible() const;

    const DayCycle& _day;
    double _left = 0, _until_next = 0;
    std::vector<const Constellation*> _shown;
    Random _random;
};

inline const Group<Sternbilder> STERNBILDER{"sternbilder"};
