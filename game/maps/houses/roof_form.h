#pragma once

#include "math/box3.h"
#include "models/mesh.h"

#include <array>
#include <vector>

// A hipped roof, with a cross gable from front to back where that is higher. Its middle lies over the origin, x runs
// from front to back.
struct RoofForm {
    double x, z; // half extents
    double eave, ridge, thickness;
    double gable = 0, gable_ridge = 0, gable_middle = 0; // half its width; none with 0

    bool has_gable() const { return gable > 0 && gable_ridge > eave; }
    double height(double at_x, double at_z) const; // of the upper side

    struct Sides {
        Surface top, edge, under;
    };
    Sides sides(double step) const;

    // What fills the gable's end above a wall: one pane, and bars across it.
    Surface gable_pane(double at_x, double wall_top) const;
    std::vector<Box3> gable_bars(double at_x, double wall_top) const;

private:
    double _slope() const { return (ridge - eave) / x; }
    double _gable_slope() const { return (gable_ridge - eave) / gable; }
    double _hip_height(double at_x, double at_z) const;
    double _gable_height(double at_z) const;
    double _gable_half(double at_x, double side) const;
    double _glass_half(double wall_top) const { return (gable_ridge - thickness - wall_top) / _gable_slope(); }
    using Folds = std::array<double, 7>;
    Folds _folds(double at_x) const;
};
