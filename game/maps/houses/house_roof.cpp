#include "base/color_text.h"
#include "game/maps/houses/house_layout.h"
#include "game/maps/houses/roof_form.h"

double HouseLayout::_wall_top(const Record& roof)
{
    return roof.number("eave", 5) - roof.number("thickness", 0.3) + 0.05;
}

void HouseLayout::_build_roof(const Record& roof)
{
    constexpr double BEYOND = 0.04 - HousePlan::WALL; // the boards at its edge hang before the walls
    const RoofForm form{.x = _outer.x / 2 + BEYOND + _wall,
        .z = _outer.z / 2 + BEYOND + _wall,
        .eave = roof.number("eave", 5),
        .ridge = roof.number("ridge", 11.5),
        .thickness = roof.number("thickness", 0.3),
        .gable = roof.number("gable_width") / 2,
        .gable_ridge = roof.number("gable_ridge"),
        .gable_middle = roof.number("gable_offset")};
    const RoofForm::Sides sides = form.sides(std::max(roof.number("step", 1), 0.25));
    // From below, too: under a roof with one side only everybody counts as inside of it and can't stand up.
    for (const Surface* side : {&sides.top, &sides.edge, &sides.under})
        for (std::size_t i = 0; i + 2 < side->places.size(); i += 3)
            _pieces.solid.add_face(side->places[i], side->places[i + 1], side->places[i + 2]);
    StaticBatch::Look tiles = _pieces.materials.facade(roof.text("tiles", "tex:dachpfannen.jpg@0.3"));
    const Color color = color_of(roof.text("color", "#4d525c"), {0.3, 0.32, 0.36});
    constexpr double PICTURE = 1.2; // of tiles: it is darker than their colour
    tiles.tint = {color.r * PICTURE, color.g * PICTURE, color.b * PICTURE};
    _pieces.add_outside(sides.top, {}, tiles);
    _pieces.add_outside(sides.edge, {}, tiles);
    constexpr Color BROWN{0.45, 0.3, 0.2};
    const std::string inside = roof.text("inside");
    _pieces.add(
        sides.under, {}, inside.empty() ? _pieces.materials.plain(BROWN, {0.7f}) : _pieces.materials.find(inside));
    _pieces.add_outside(sides.under, {}, // else one would look through the gable's glass and out again
        {.tint = color_of(inside, inside.empty() ? BROWN : WHITE).darkened(0.35),
            .shadow = Visual::NONE,
            .from = _pieces.panes_from()});
    if (!_floors.empty()) // lamps hang from it
        for (const Record& room : _floors.back().array("rooms").records())
            for (Vector2 spot : _lamp_spots(room)) {
                const Vector3 lamp = _pieces.plan.point(spot.x, spot.y, _storey_of(_floors.back()).ceiling);
                const double over = form.height(lamp.x, lamp.z) - form.thickness;
                if (over > lamp.y)
                    _pieces.add_box(Range::around(spot.x, 0.01), Range::around(spot.y, 0.01), {lamp.y, over}, "dark");
            }
    if (!form.has_gable() || !roof.flag("glass", true))
        return;
    const Shared<Material> bars = HouseMaterials::outdoors({0.16, 0.2, 0.3}, 0.5f);
    for (double end : {-1.0, 1.0}) {
        const double x = end * (_outer.x / 2 - HousePlan::WALL + _wall / 2), base = _wall_top(roof);
        _pieces.add(form.gable_pane(x, base), {}, _pieces.materials.find("gable_glass"));
        for (const Box3& bar : form.gable_bars(x, base))
            _pieces.seen.add_box(bar.size(), Transform::at(bar.middle()), {.material = bars});
    }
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
