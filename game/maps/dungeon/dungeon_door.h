#pragma once

#include "base/color.h"
#include "base/shared.h"
#include "scene/node3d.h"

class DungeonPath;
class Label3D;
class MovingLeaves;
class PointLight;
struct Material;

// A blast door across the corridor. It announces itself before it moves, and the same command moves it alike
// everywhere.
class DungeonDoor : public Node3D {
public:
    DungeonDoor(const DungeonPath& path, int number, const std::string& room, double arc);

    const int number; // from 1
    const double arc;
    bool is_open() const { return _is_open; } // or on the way there
    void set_open(bool is_open);
    void put(bool is_open); // at once and silently, for newcomers
    double progress() const;
    void stop_at(double share, bool is_opening, bool flashes); // to be looked at
    // On the side from which people come.
    bool is_before(Vector3 point) const;

    static constexpr double OPENING_DELAY = 6.6, CLOSING_DELAY = 5.4, TRAVEL_TIME = 8;

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_frame();
    void _build_leaf(Node3D& leaf, float side);
    void _announce(int change);
    void _show_status(double progress);
    void _flash(bool is_lit);

    MovingLeaves& _leaves;
    Label3D* _status[2] = {};
    PointLight* _lights[2] = {};
    Shared<Material> _beacon;
    bool _is_open = false;
    int _change = 0; // silences the sounds of a movement that was overtaken
};
