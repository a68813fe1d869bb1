#include "base/color_text.h"
#include "game/houses/house_layout.h"
#include "math/scalar.h"

#include <algorithm>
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
        double height = eave + slope * std::min(x - std::abs(at_x), z - std::abs(at_z));
        if (has_gable())
            height = std::max(
                height, eave + (gable_ridge - eave) * clamp(1 - std::abs(at_z - gable_middle) / gable, 0.0, 1.0));
        return height;
    }
    double x, z; // half extents
    double eave, slope, gable, gable_ridge, gable_middle;
};

} // namespace

double HouseLayout::_wall_top(const Record& roof)
{
    return roof.number("eave", 5) - roof.number("thickness", 0.3) + 0.05;
}

void HouseLayout::_build_roof(const Record& roof)
{
    const RoofForm form(roof, _outer.x / 2 - HousePlan::WALL + _wall, _outer.z / 2 - HousePlan::WALL + _wall);
    const double step = std::max(roof.number("step", 1), 0.25), thickness = roof.number("thickness", 0.3);
    const int rows = std::max(2 * int(nearest(form.x / step)), 2),
              columns = std::max(2 * int(nearest(form.z / step)), 2);
    Surface top, under;
    auto corner = [&](int i, int k, double lower) {
        const double x = -form.x + 2 * form.x * i / rows, z = -form.z + 2 * form.z * k / columns;
        return Vector3{float(x), float(form.height(x, z) - lower), float(z)};
    };
    for (int i = 0; i < rows; ++i)
        for (int k = 0; k < columns; ++k) {
            auto quad = [&](Surface& surface, double lower, bool looks_up) {
                const Vector3 a = corner(i, k, lower), b = corner(i + 1, k, lower), c = corner(i + 1, k + 1, lower),
                              d = corner(i, k + 1, lower);
                surface.add_triangle(a, looks_up ? b : c, looks_up ? c : b);
                surface.add_triangle(a, looks_up ? c : d, looks_up ? d : c);
            };
            quad(top, 0, true);
            quad(under, thickness, false);
        }
    for (std::size_t i = 0; i + 2 < top.places.size(); i += 3)
        _pieces.solid.add_face(top.places[i], top.places[i + 1], top.places[i + 2]);
    _pieces.add_outside(top, {}, {.tint = color_of(roof.text("color", "#4d525c"), {0.3, 0.32, 0.36})});
    _pieces.add(under, {}, _pieces.materials.find(roof.text("inside", "#734d33")));
    if (form.has_gable() && roof.flag("glass", true))
        _build_gable_glass(_wall_top(roof), form.gable_ridge - thickness, form.gable, form.gable_middle);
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
