#include "game/maps/houses/house_layout.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double RAILING = 1, TREAD = 0.2;
constexpr double WALK_INNER = 0.42;  // nearer to the pivot the turn is too steep
constexpr double NEWEL_RADIUS = 0.2; // more, and whoever walks up in the middle of a flight gets caught

// The half turn: wedges round the end of the wall between both flights.
struct Turn {
    Range e, n; // of the whole stair
    Vector2 pivot;

    // 0 points towards the first flight, pi towards the second; between them the long way round.
    static Vector2 ray(double angle) { return {-std::sin(angle), -std::cos(angle)}; }
    Vector2 edge(double angle) const
    {
        const Vector2 way = ray(angle);
        double reach = 1e9;
        if (way.x < -1e-6)
            reach = std::min(reach, (pivot.x - e.from) / -way.x);
        if (way.y < -1e-6)
            reach = std::min(reach, (pivot.y - n.from) / -way.y);
        if (way.y > 1e-6)
            reach = std::min(reach, (n.to - pivot.y) / way.y);
        return pivot + way * reach;
    }
    // Without the pivot.
    std::vector<Vector2> outline(double from, double to) const
    {
        std::vector<Vector2> points{edge(from)};
        for (double line : {n.from, n.to}) {
            const double angle = std::atan2(pivot.x - e.from, pivot.y - line);
            if (angle > from && angle < to)
                points.push_back({e.from, line});
        }
        points.push_back(edge(to));
        return points;
    }
    double angle_of(Vector2 point, double from, double to) const
    {
        double angle = std::atan2(pivot.x - point.x, pivot.y - point.y);
        if (angle < -0.001)
            angle += TAU;
        return clamp(angle, from, to);
    }
};

} // namespace

void HouseLayout::_build_stair(const Record& stair)
{
    const double bottom = _storey_named(stair.text("from")).level, top = _storey_named(stair.text("to")).level;
    const Range e = Range::of(stair["e"]).sorted(), n = Range::of(stair["n"]).sorted(),
                divider = Range::of(stair["divider"], Range::around(n.middle(), 0.05)).sorted();
    const double turn_e = stair.number("turn_e", e.from + 1);
    const int straight = std::max(stair.whole("straight", 8), 1), winders = std::max(stair.whole("winders", 6), 1);
    const bool is_concrete = stair.text("style", "wood") == "concrete", has_railing = stair.flag("railing");
    const char* const material = is_concrete ? "concrete" : "light_wood";
    const double tread = (e.to - turn_e) / straight, rise = (top - bottom) / (2 * straight + winders + 1);
    const Range first{n.from, divider.from}, second{divider.to, n.to};
    const double turn_low = bottom + (straight + 1) * rise, turn_high = turn_low + winders * rise;
    const HousePlan& plan = _pieces.plan;

    auto step = [&](Range along, Range across, double height) {
        _pieces.add_box(along, across, {is_concrete ? bottom : height - TREAD, height}, material,
            is_concrete ? HousePieces::SOLID : HousePieces::THIN_AIR);
    };
    // People walk on slopes; steps are for the eye.
    auto ramp = [&](double from, double low, double to, double high, Range across) {
        const double width = plan.point(0, across.from).distance(plan.point(0, across.to));
        _pieces.add_ramp(plan.point(from, across.middle(), low), plan.point(to, across.middle(), high), width);
    };
    for (int i = 0; i < straight; ++i) {
        step({e.to - (i + 1) * tread, e.to - i * tread}, first, bottom + (i + 1) * rise);
        step({turn_e + i * tread, turn_e + (i + 1) * tread}, second, turn_high + i * rise);
    }
    ramp(e.to + tread, bottom, turn_e, turn_low, first);
    ramp(turn_e, turn_high, e.to, top, second);

    const Turn turn{e, n, {turn_e, divider.middle()}};
    for (int k = 0; k < winders; ++k) {
        const double from = PI * k / winders, to = PI * (k + 1) / winders, height = turn_low + k * rise;
        std::vector<Vector2> outline = turn.outline(from, to), walk = outline;
        outline.insert(outline.begin(), turn.pivot);
        _pieces.add_prism(outline, is_concrete ? bottom : height - TREAD, height, material,
            is_concrete ? HousePieces::SOLID : HousePieces::THIN_AIR);
        walk.push_back(turn.pivot + Turn::ray(to) * WALK_INNER);
        const Vector2 inner = turn.pivot + Turn::ray(from) * WALK_INNER;
        // A triangle each: over all corners at once a hull would bulge, and be too steep to walk on.
        for (std::size_t i = 1; i < walk.size(); ++i) {
            std::vector<Vector3> slab;
            for (Vector2 p : {inner, walk[i - 1], walk[i]}) {
                const double at = turn_low + (turn_high - turn_low) * turn.angle_of(p, from, to) / PI;
                slab.push_back(plan.point(p.x, p.y, at));
                slab.push_back(plan.point(p.x, p.y, at - 0.1));
            }
            _pieces.solid.add_hull(slab);
        }
    }

    const double post_top = top + (has_railing ? RAILING : 0);
    _pieces.add_box(Range::around(turn.pivot.x, 0.06), Range::around(turn.pivot.y, 0.06), {bottom, post_top},
        is_concrete ? "wall" : material);
    _pieces.solid.add_cylinder(float(NEWEL_RADIUS), float(top - bottom),
        Transform::at(plan.point(turn.pivot.x, turn.pivot.y, (bottom + top) / 2)));
    _pieces.add_box({turn_e, e.to}, divider, {bottom, post_top}, "wall", HousePieces::SOLID);
    if (has_railing)
        _pieces.add_box({e.to, e.to + 0.05}, first, {top, top + RAILING}, "white", HousePieces::SOLID);
}
