#include "game/maps/houses/roof_form.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

double RoofForm::_hip_height(double at_x, double at_z) const
{
    return eave + _slope() * std::min(x - std::abs(at_x), z - std::abs(at_z));
}

double RoofForm::_gable_height(double at_z) const
{
    return eave + (gable_ridge - eave) * clamp(1 - std::abs(at_z - gable_middle) / gable, 0.0, 1.0);
}

double RoofForm::height(double at_x, double at_z) const
{
    const double hip = _hip_height(at_x, at_z);
    return has_gable() ? std::max(hip, _gable_height(at_z)) : hip;
}

// How far the gable reaches to that side before it sinks into the other roof.
double RoofForm::_gable_half(double at_x, double side) const
{
    double inside = 0, outside = has_gable() ? gable : 0;
    for (int i = 0; i < 24 && outside > 0; ++i) {
        const double middle = (inside + outside) / 2, at_z = gable_middle + side * middle;
        (_gable_height(at_z) > _hip_height(at_x, at_z) ? inside : outside) = middle;
    }
    return outside;
}

// Where it is bent, from one side to the other.
RoofForm::Folds RoofForm::_folds(double at_x) const
{
    const double hip = std::max(z - (x - std::abs(at_x)), 0.0), left = gable_middle - _gable_half(at_x, -1),
                 right = gable_middle + _gable_half(at_x, 1);
    return {-z, std::min(-hip, left), left, gable_middle, right, std::max(hip, right), z};
}

RoofForm::Sides RoofForm::sides(double step) const
{
    const int rows = std::max(2 * int(nearest(x / step)), 2);
    Sides made;
    auto add_face = [](Surface& surface, Vector3 a, Vector3 b, Vector3 c) {
        if (cross(b - a, c - a).length() > 1e-4f)
            surface.add_triangle(a, b, c);
    };
    auto add_quad = [&](Surface& surface, Vector3 a, Vector3 b, Vector3 c, Vector3 d) {
        add_face(surface, a, b, c);
        add_face(surface, a, c, d);
    };
    const Vector3 down{0, float(-thickness), 0};
    auto add_edge = [&](Vector3 a, Vector3 b) { add_quad(made.edge, a, b, b + down, a + down); };
    std::vector<Vector3> last;
    for (int i = 0; i <= rows; ++i) {
        const double at_x = -x + 2 * x * i / rows;
        std::vector<Vector3> row;
        for (double at_z : _folds(at_x))
            row.push_back({float(at_x), float(height(at_x, at_z)), float(at_z)});
        for (std::size_t k = 0; k + 1 < row.size(); ++k) {
            if (i == 0)
                add_edge(row[k], row[k + 1]);
            else {
                add_quad(made.top, last[k], row[k], row[k + 1], last[k + 1]);
                add_quad(made.under, last[k] + down, last[k + 1] + down, row[k + 1] + down, row[k] + down);
            }
            if (i == rows)
                add_edge(row[k + 1], row[k]);
        }
        if (i > 0) {
            add_edge(row.front(), last.front());
            add_edge(last.back(), row.back());
        }
        last = std::move(row);
    }
    return made;
}

Surface RoofForm::gable_pane(double at_x, double wall_top) const
{
    const double half = at_x < 0 ? -_glass_half(wall_top) : _glass_half(wall_top); // seen from outside
    auto at = [&](double y, double aside) { return Vector3{float(at_x), float(y), float(gable_middle + aside)}; };
    Surface pane;
    pane.add_triangle(at(wall_top, -half), at(wall_top, half), at(gable_ridge - thickness, 0));
    return pane;
}

std::vector<Box3> RoofForm::gable_bars(double at_x, double wall_top) const
{
    const double half = _glass_half(wall_top), rise = gable_ridge - thickness - wall_top;
    std::vector<Box3> bars;
    auto add_bar = [&](double y, double aside, double high, double wide) {
        const Vector3 middle{float(at_x), float(y), float(gable_middle + aside)};
        const Vector3 reach{0.05f, float(high / 2), float(wide / 2)};
        bars.push_back({middle - reach, middle + reach});
    };
    for (double up = 1.3; up < rise - 0.5; up += 1.3)
        add_bar(wall_top + up, 0, 0.08, 2 * half * (1 - up / rise));
    for (double aside = -half + 1.5; aside < half - 0.6; aside += 1.5)
        if (const double high = rise * (1 - std::abs(aside) / half); high > 0.5)
            add_bar(wall_top + high / 2, aside, high, 0.08);
    return bars;
}
