#include "game/core/map_border.h"

#include "base/value.h"
#include "game/core/map_object.h"
#include "math/placing.h"
#include "physics/shape.h"
#include "scene/tree.h"

#include <cmath>

static constexpr double WALL_THICKNESS = 4, WALL_BOTTOM = -20, WALL_TOP = 400;

void MapBorder::set_objects(const std::vector<Record>& objects)
{
    _hard.clear();
    _trigger.clear();
    for (const Record& object : objects) {
        std::string type = object.text("type");
        if (type != "border_hard" && type != "border_trigger")
            continue;
        if (Outline outline = polygon_points(object); outline.size() >= 3)
            (type == "border_hard" ? _hard : _trigger).push_back(std::move(outline));
    }
}

bool MapBorder::inside_hard(Vector2 point, double margin) const
{
    if (_hard.empty())
        return true;
    for (const Outline& border : _hard)
        if (contains(border, point) || (margin > 0 && distance_to_outline(border, point) <= margin))
            return true;
    return false;
}

bool MapBorder::inside_hard_deep(Vector2 point, double depth) const
{
    if (_hard.empty())
        return true;
    for (const Outline& border : _hard)
        if (contains(border, point) && distance_to_outline(border, point) >= depth)
            return true;
    return false;
}

bool MapBorder::inside_trigger(Vector2 point) const
{
    if (_trigger.empty())
        return true;
    for (const Outline& border : _trigger)
        if (contains(border, point))
            return true;
    return false;
}

void MapBorder::build_walls(Triangles& walls) const
{
    for (const Outline& border : _hard)
        for (std::size_t i = 0; i < border.size(); ++i) {
            Vector2 a = border[i], b = border[(i + 1) % border.size()];
            double length = (b - a).length();
            if (length < 0.05)
                continue;
            Vector2 along = (b - a) / length, out = {along.y, -along.x}, middle = (a + b) * 0.5;
            if (contains(border, middle + out * 0.5))
                out = out * -1;
            middle = middle + out * (WALL_THICKNESS / 2);
            Vector3 place = lifted(middle, (WALL_TOP + WALL_BOTTOM) / 2);
            Vector3 size{float(length + WALL_THICKNESS), float(WALL_TOP - WALL_BOTTOM), float(WALL_THICKNESS)};
            walls.add_box(size, Transform::of(place, {0, float(-std::atan2(along.y, along.x)), 0}));
        }
}

MapBorder& map_border(const Node& node) { return node.tree().keep<MapBorder>(); }
