#include "game/core/map_area.h"

#include "base/random.h"
#include "base/value.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static Vector2 turned(Vector2 v, double angle)
{
    return {v.x * std::cos(angle) - v.y * std::sin(angle), v.x * std::sin(angle) + v.y * std::cos(angle)};
}

MapArea::MapArea(const Record& object)
    : centre{object.number("x"), object.number("z")}
    , lowest(object.number("hoehe_von", -10))
    , highest(object.number("hoehe_bis", 100))
    , _radius(object.number("radius", 5))
    , _half{object.number("breite", 10) / 2, object.number("tiefe", 10) / 2}
    , _turn(radians(object.number("rot")))
{
    const std::string form = object.text("form");
    if (form == "kreis")
        _shape = CIRCLE;
    if (form != "vieleck")
        return;
    const Array points = object.array("pts");
    for (int i = 0; i + 1 < points.size(); i += 2)
        _outline.push_back({points[i].number(), points[i + 1].number()});
    if (_outline.size() >= 3)
        _shape = OUTLINE;
}

MapArea MapArea::of_outline(Outline outline)
{
    MapArea area;
    area._shape = OUTLINE;
    area._outline = std::move(outline);
    area.lowest = -1e9;
    area.highest = 1e9;
    return area;
}

bool MapArea::contains(Vector3 point) const
{
    return point.y >= lowest && point.y <= highest && contains(Vector2{point.x, point.z});
}

bool MapArea::contains(Vector2 point) const
{
    const Vector2 offset = point - centre;
    if (_shape == OUTLINE)
        return ::contains(_outline, point);
    if (_shape == CIRCLE)
        return offset.length() <= _radius;
    const Vector2 local = turned(offset, -_turn);
    return std::fabs(local.x) <= _half.x && std::fabs(local.y) <= _half.y;
}

Vector3 MapArea::way_out(Vector3 from) const
{
    const Vector2 flat{from.x, from.z};
    Vector2 way = flat - centre;
    if (_shape == RECTANGLE) { // over the side that is nearest, as a share of the size
        const Vector2 local = turned(way, -_turn);
        const bool is_beside = std::fabs(local.x) / _half.x >= std::fabs(local.y) / _half.y;
        way = turned(is_beside ? Vector2{std::copysign(1, local.x), 0} : Vector2{0, std::copysign(1, local.y)}, _turn);
    }
    if (_shape == OUTLINE) {
        Vector2 edge, along;
        double least = 1e9;
        for (std::size_t i = 0; i < _outline.size(); ++i) {
            const Vector2 a = _outline[i], b = _outline[(i + 1) % _outline.size()];
            const Vector2 nearest = nearest_on_line(a, b, flat);
            if (const double away = (nearest - flat).length(); away < least) {
                least = away;
                edge = nearest;
                along = b - a;
            }
        }
        if (_outline.size() == 2 && least < 0.05) // right on a line: to either side
            way = Random().chance(0.5) ? Vector2{along.y, -along.x} : Vector2{-along.y, along.x};
        else
            way = ::contains(_outline, flat) ? edge - flat : flat - edge;
    }
    return way.length() < 0.01 ? Vector3{} : normalized(lifted(way, 0));
}

MapArea MapArea::grown(double by) const
{
    MapArea area = *this;
    area._radius += by;
    area._half = _half + Vector2{by, by};
    return area;
}

Vector2 MapArea::middle() const
{
    if (_shape != OUTLINE)
        return centre;
    Vector2 sum;
    for (const Vector2 corner : _outline)
        sum = sum + corner;
    return sum / double(_outline.size());
}

Outline MapArea::corners() const
{
    if (_shape == OUTLINE)
        return _outline;
    Outline corners;
    for (Vector2 side : {Vector2{-1, -1}, Vector2{1, -1}, Vector2{1, 1}, Vector2{-1, 1}})
        corners.push_back(centre + turned(side * _half, _turn));
    return corners;
}

double MapArea::distance_to(Vector2 point) const
{
    if (contains(point))
        return 0;
    return _shape == CIRCLE ? (point - centre).length() - _radius : distance_to_outline(corners(), point);
}

Outline MapArea::border(double spacing) const
{
    Outline border;
    if (_shape == CIRCLE) {
        const int count = clamp(static_cast<int>(TAU * _radius / spacing), 24, 160);
        for (int i = 0; i < count; ++i)
            border.push_back(centre + turned({_radius, 0}, TAU * i / count));
        return border;
    }
    const Outline corners = this->corners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 way = corners[(i + 1) % corners.size()] - corners[i];
        const int pieces = std::max(static_cast<int>(way.length() / spacing), 1);
        for (int k = 0; k < pieces; ++k)
            border.push_back(corners[i] + way * (static_cast<double>(k) / pieces));
    }
    return border;
}
