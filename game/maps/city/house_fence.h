#pragma once

#include "math/polygon.h"
#include "math/squares.h"
#include "scene/node3d.h"

#include <map>
#include <optional>

class CityMesh;
class CityModel;

// Picket fences round the plots near players, and the plots themselves: whoever is put down outdoors keeps off them.
class HouseFence : public Node3D {
public:
    static constexpr double SPAWN_CLEAR_RADIUS = 3;

    HouseFence(const CityModel& city, Vector2 spawn, double radius, double distance);
    ~HouseFence() override;

    struct Gap {
        Vector2 point;
        double radius;
    };
    bool fence_enabled = false; // the plots count in any case
    const double distance;      // of a fence from its house
    std::vector<Gap> gaps;      // doors, ramps: for fences that are built later
    std::vector<Rect> excluded_areas;

    void update_fences(const std::vector<Vector2>& centres); // twice a second; builds at most six
    void clear_fences();

    // The nearest place outside of all plots, that much further than a fence would stand. Nothing when there is none.
    std::optional<Vector2> push_outside(Vector2 point, double extra_margin = 0) const;

private:
    void frame(double seconds) override;

    struct Plot;
    void _build(int number);
    std::vector<std::pair<double, double>> _free_runs(
        Vector2 from, Vector2 to, const std::vector<const Plot*>& obstacles) const;

    Vector2 _spawn;
    double _radius;
    std::vector<Plot> _plots;
    ThingsBySquare<int> _by_place{50};
    std::map<int, Node3D*> _built;
    double _update_left = 0;
};
