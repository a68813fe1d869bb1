#include "game/maps/bunker/bunker_map.h"

#include "game/play/chat/map_marks.h"
#include "math/scalar.h"
#include "models/pixels.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double MARGIN = 5;
constexpr Color OUTSIDE{0.07, 0.07, 0.08}, HALL{0.45, 0.45, 0.42}, EXIT{0.3, 0.8, 0.4}, ROOM{0.42, 0.38, 0.28},
    SHELL{0.9, 0.9, 0.85};
constexpr Color WALLS[] = {{0.92, 0.9, 0.82}, {1.0, 0.6, 0.15}, {0.3, 0.65, 1.0}, {0.35, 0.85, 0.4}}; // by their kind

Rect joined(const Rect& a, const Rect& b)
{
    const double x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.right(), b.right()) - x, std::max(a.bottom(), b.bottom()) - y};
}

// Of what is drawn; everything else has none.
Outline outline_of(const Record& object)
{
    const std::string type = object.text("type");
    if (type == "bunker_raum") {
        const Rect room = BunkerRoom(object).rect;
        return {room.position(), room.position() + room.size()};
    }
    if (type == "surface_area")
        return polygon_points(object);
    const Vector2 from = point_of(object);
    return type == "wall" ? Outline{from, {object.number("x2", from.x), object.number("z2", from.y)}} : Outline{};
}

Rect square(double half) { return {-half, -half, 2 * half, 2 * half}; }

} // namespace

BunkerMap::BunkerMap(const std::vector<Record>& objects, Extent extent)
{
    Rect box = extent == WHOLE ? Rect{-15, -21, 30, 36} : BunkerRoom(objects.front()).rect;
    for (const Record& object : objects)
        if (const Outline outline = outline_of(object); !outline.empty())
            box = joined(box, bounds_of(outline));
    const double side = std::max(box.width, box.height) + 2 * MARGIN;
    _area = {box.centre().x - side / 2, box.centre().y - side / 2, side, side};
    _scale = std::clamp(std::ceil(side * 8), 256.0, 1024.0) / side;
    for (int stock : {0, -1, -2})
        _paint(objects, stock, extent);
}

void BunkerMap::_paint(const std::vector<Record>& objects, int stock, Extent extent)
{
    const int size = int(std::lround(_area.width * _scale));
    Pixels picture(size, size, OUTSIDE);
    const auto pixel = [&](double place, double start) { return int((place - start) * _scale); };
    const auto fill = [&](const Rect& rect, const Color& color) {
        picture.fill(
            pixel(rect.x, _area.x), pixel(rect.y, _area.y), int(rect.width * _scale), int(rect.height * _scale), color);
    };
    const auto wall = [&](Vector2 a, Vector2 b, const Color& color) {
        const int x = pixel(std::min(a.x, b.x), _area.x), y = pixel(std::min(a.y, b.y), _area.y);
        const int right = pixel(std::max(a.x, b.x), _area.x), bottom = pixel(std::max(a.y, b.y), _area.y);
        picture.fill(x - 1, y - 1, right - x + 3, bottom - y + 3, color);
    };
    const auto dot = [&](Vector2 at, int wide, const Color& color) {
        picture.fill(pixel(at.x, _area.x) - wide / 2, pixel(at.y, _area.y) - wide / 2, wide, wide, color);
    };
    if (extent == WHOLE) {
        fill(square(stock == 0 ? 15 : 10), HALL);
        if (stock > -2)
            fill(square(stock == 0 ? 10 : 7), OUTSIDE);
    }
    for (const Record& object : objects) {
        if (clamp(object.whole("stock"), -2, 0) != stock)
            continue;
        const Outline outline = outline_of(object);
        if (object.text("type") == "surface_area" && outline.size() > 2) {
            const Rect bounds = bounds_of(outline);
            for (int y = pixel(bounds.y, _area.y); y <= pixel(bounds.bottom(), _area.y); ++y)
                for (int x = pixel(bounds.x, _area.x); x <= pixel(bounds.right(), _area.x); ++x)
                    if (contains(outline, _area.position() + Vector2{x + 0.5, y + 0.5} / _scale))
                        picture.set(x, y, HALL);
        } else if (object.text("type") == "wall") {
            const Vector2 way = outline[1] - outline[0];
            const int steps = std::max(int(way.length() * _scale), 1);
            for (int i = 0; i <= steps; ++i)
                dot(outline[0] + way * (double(i) / steps), 2, SHELL);
        }
        if (object.text("type") != "bunker_raum")
            continue;
        const BunkerRoom room(object);
        const Rect& rect = room.rect;
        fill(rect, ROOM);
        const Vector2 corners[]
            = {{rect.x, rect.y}, {rect.right(), rect.y}, {rect.right(), rect.bottom()}, {rect.x, rect.bottom()}};
        for (int i = 0; i < 4; ++i)
            wall(corners[i], corners[(i + 1) % 4], WALLS[BunkerPlan::SOLID]);
        const BunkerPlan plan(room);
        for (const BunkerPlan::Wall& part : plan.walls) {
            const BunkerPlan::Line line = BunkerPlan::line_of(room, part);
            wall(line.from, line.to, WALLS[part.kind]);
        }
        for (Vector2 pillar : plan.pillars)
            dot(pillar, 4, WALLS[BunkerPlan::SOLID]);
        for (const BunkerRoom::Door& door : room.doors)
            dot(door.at, 8, ROOM);
    }
    if (extent == WHOLE && stock == 0)
        picture.fill(pixel(0, _area.x) - 10, pixel(-15, _area.y) - 16, 20, 18, EXIT);
    _storeys[-stock] = share<Image>(std::move(picture));
}

void BunkerMap::show(Tree& tree, float height)
{
    const int storey = std::clamp(-int(std::floor((height + 1) / STOREY)), 0, 2); // a metre down the stair
    tree.keep<MapPicture>() = {.area = _area, .drawn = _storeys[storey]};
}
