#include "base/color_text.h"
#include "game/maps/houses/house_layout.h"
#include "math/scalar.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Hipped, with a cross gable from front to back where it is higher.
struct RoofForm {
    explicit RoofForm(const Record& roof, double half_depth, double half_width)
        : x(half_depth)
        , z(half_width)
        , eave(roof.number("eave", 5))
        , slope((roof.number("ridge", 11.5) - eave) / half_depth)
        , gable(roof.number("gable_width") / 2)
        , gable_ridge(roof.number("gable_ridge"))
        , gable_middle(roof.number("gable_offset"))
    {
    }
    bool has_gable() const { return gable > 0 && gable_ridge > eave; }
    double height(double at_x, double at_z) const
    {
        const double hip = _hip_height(at_x, at_z);
        return has_gable() ? std::max(hip, _gable_height(at_z)) : hip;
    }
    // Where it is bent, from one side to the other.
    using Folds = std::array<double, 7>;
    Folds folds(double at_x) const
    {
        const double hip = std::max(z - (x - std::abs(at_x)), 0.0), left = gable_middle - _gable_half(at_x, -1),
                     right = gable_middle + _gable_half(at_x, 1);
        return {-z, std::min(-hip, left), left, gable_middle, right, std::max(hip, right), z};
    }
    double x, z; // half extents
    double eave, slope, gable, gable_ridge, gable_middle;

private:
    // How far the gable reaches to that side before it sinks into the other roof.
    double _gable_half(double at_x, double side) const
    {
        double inside = 0, outside = has_gable() ? gable : 0;
        for (int i = 0; i < 24 && outside > 0; ++i) {
            const double middle = (inside + outside) / 2, at_z = gable_middle + side * middle;
            (_gable_height(at_z) > _hip_height(at_x, at_z) ? inside : outside) = middle;
        }
        return outside;
    }
    double _hip_height(double at_x, double at_z) const
    {
        return eave + slope * std::min(x - std::abs(at_x), z - std::abs(at_z));
    }
    double _gable_height(double at_z) const
    {
        return eave + (gable_ridge - eave) * clamp(1 - std::abs(at_z - gable_middle) / gable, 0.0, 1.0);
    }
};

} // namespace

double HouseLayout::_wall_top(const Record& roof)
{
    return roof.number("eave", 5) - roof.number("thickness", 0.3) + 0.05;
}

void HouseLayout::_build_roof(const Record& roof)
{
    constexpr double BEYOND = 0.04 - HousePlan::WALL; // the boards at its edge hang before the walls
    const RoofForm form(roof, _outer.x / 2 + BEYOND + _wall, _outer.z / 2 + BEYOND + _wall);
    const double step = std::max(roof.number("step", 1), 0.25), thickness = roof.number("thickness", 0.3);
    const int rows = std::max(2 * int(nearest(form.x / step)), 2);
    Surface top, under;
    auto add_face = [](Surface& surface, Vector3 a, Vector3 b, Vector3 c) {
        if (cross(b - a, c - a).length() > 1e-4f)
            surface.add_triangle(a, b, c);
    };
    auto add_quad = [&](Surface& surface, Vector3 a, Vector3 b, Vector3 c, Vector3 d) {
        add_face(surface, a, b, c);
        add_face(surface, a, c, d);
    };
    const Vector3 down{0, float(-thickness), 0};
    std::vector<Vector3> last;
    for (int i = 0; i <= rows; ++i) {
        const double x = -form.x + 2 * form.x * i / rows;
        std::vector<Vector3> row;
        for (double z : form.folds(x))
            row.push_back({float(x), float(form.height(x, z)), float(z)});
        for (std::size_t k = 0; k + 1 < row.size(); ++k) {
            if (i == 0)
                add_quad(top, row[k], row[k + 1], row[k + 1] + down, row[k] + down);
            else {
                add_quad(top, last[k], row[k], row[k + 1], last[k + 1]);
                add_quad(under, last[k] + down, last[k + 1] + down, row[k + 1] + down, row[k] + down);
            }
            if (i == rows)
                add_quad(top, row[k + 1], row[k], row[k] + down, row[k + 1] + down);
        }
        if (i > 0) {
            add_quad(top, row.front(), last.front(), last.front() + down, row.front() + down);
            add_quad(top, last.back(), row.back(), row.back() + down, last.back() + down);
        }
        last = std::move(row);
    }
    // From below, too: under a roof with one side only everybody counts as inside of it and can't stand up.
    for (const Surface* side : {&top, &under})
        for (std::size_t i = 0; i + 2 < side->places.size(); i += 3)
            _pieces.solid.add_face(side->places[i], side->places[i + 1], side->places[i + 2]);
    StaticBatch::Look tiles = _pieces.materials.facade(roof.text("tiles", "tex:dachpfannen.jpg@0.3"));
    tiles.tint = color_of(roof.text("color", "#4d525c"), {0.3, 0.32, 0.36});
    _pieces.add_outside(top, {}, tiles);
    const std::string wood = roof.text("inside", "#734d33");
    _pieces.add(under, {}, _pieces.materials.find(wood));
    _pieces.add_outside(under, {}, // else one would look through the gable's glass and out again
        {.tint = color_of(wood, WHITE).darkened(0.35), .shadow = Visual::NONE, .from = HouseMaterials::INSIDE_TO});
    if (!_floors.empty()) // lamps hang from it
        for (const Record& room : _floors.back().array("rooms").records())
            for (Vector2 spot : _lamp_spots(room)) {
                const Vector3 lamp = _pieces.plan.point(spot.x, spot.y, _storey_of(_floors.back()).ceiling);
                const double over = form.height(lamp.x, lamp.z) - thickness;
                if (over > lamp.y)
                    _pieces.add_box(Range::around(spot.x, 0.01), Range::around(spot.y, 0.01), {lamp.y, over}, "dark");
            }
    if (form.has_gable() && roof.flag("glass", true))
        _build_gable_glass(_wall_top(roof), form.gable_ridge - thickness, form.gable, form.gable_middle);
}

void HouseLayout::_measure_gable_light(const Record& roof)
{
    const double eave = roof.number("eave", 5), wide = roof.number("gable_width"),
                 rise = roof.number("gable_ridge") - eave;
    if (_floors.empty() || wide <= 0 || rise <= 0 || !roof.flag("glass", true))
        return;
    for (float end : {-1.0f, 1.0f})
        _pieces.daylight.add_window({{end * _outer.x / 2, float(eave + rise / 3), float(roof.number("gable_offset"))},
            {end, 0, 0}, float(wide * rise / 2)});
}

void HouseLayout::_build_gable_glass(double base, double peak, double half, double middle)
{
    constexpr Color BARS{0.16, 0.2, 0.3};
    const double rise = peak - base;
    for (double end : {-1.0, 1.0}) {
        const double x = end * (_outer.x / 2 - HousePlan::WALL + _wall / 2);
        auto at = [&](double y, double z) { return Vector3{float(x), float(y), float(z)}; };
        Surface glass;
        glass.add_triangle(at(base, middle - half), at(base, middle + half), at(peak, middle));
        _pieces.add(glass, {}, _pieces.materials.find("glass"));
        auto bar = [&](double y, double z, double high, double wide) {
            _pieces.seen.add_box({0.1f, float(high), float(wide)}, Transform::at(at(y, z)), {.tint = BARS});
        };
        for (double y = base + 1.3; y < peak - 0.5; y += 1.3)
            bar(y, middle, 0.08, 2 * half * (1 - (y - base) / rise));
        for (double u = -half + 1.5; u < half - 0.6; u += 1.5)
            if (const double high = rise * (1 - std::abs(u) / half); high > 0.5)
                bar(base + high / 2, middle + u, high, 0.08);
    }
}
