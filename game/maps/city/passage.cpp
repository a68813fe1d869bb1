#include "game/maps/city/passage.h"

#include "base/text.h"
#include "base/value.h"
#include "game/core/layers.h"
#include "game/maps/city/finish.h"
#include "game/maps/town/city_model.h"
#include "math/placing.h"
#include "math/polygon.h"
#include "math/scalar.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr double LEAST_CROSSING = 0.1; // a wall that runs less across counts as parallel
constexpr double ALL = 1e4;

Vector2 flat(Vector3 place) { return {place.x, place.z}; }

// A triangle of a wall, seen from before it: x runs along the wall, y up.
struct WallTriangle {
    Vector2 along;
    Outline corners;
    Vector3 normal;

    // Nothing when it isn't upright.
    static std::optional<WallTriangle> of(const Vector3 (&places)[3])
    {
        const Vector3 normal = cross(places[1] - places[0], places[2] - places[0]);
        if (normal.length() < 1e-4f || std::abs(normal.y) > 0.3f * normal.length())
            return {};
        const Vector2 out = flat(normal) / flat(normal).length();
        WallTriangle wall{{-out.y, out.x}, {}, normal};
        for (Vector3 place : places)
            wall.corners.push_back({dot(flat(place), wall.along), place.y});
        return wall;
    }
};

struct Weights {
    float of[3];
};

Weights weights(const Outline& triangle, Vector2 p)
{
    const Vector2 b = triangle[1] - triangle[0], c = triangle[2] - triangle[0], way = p - triangle[0];
    const double area = b.x * c.y - b.y * c.x;
    if (std::abs(area) < 1e-9)
        return {{1, 0, 0}};
    const double v = (way.x * c.y - way.y * c.x) / area, w = (b.x * way.y - b.y * way.x) / area;
    return {{float(1 - v - w), float(v), float(w)}};
}

// A new corner between three old ones, with all that they carry.
std::uint32_t add_corner(Surface& surface, const std::uint32_t (&between)[3], const Weights& weights)
{
    auto mixed
        = [&](const auto& values, auto mix) { return mix(values[between[0]], values[between[1]], values[between[2]]); };
    auto number = [&](float a, float b, float c) { return a * weights.of[0] + b * weights.of[1] + c * weights.of[2]; };
    auto vector
        = [&](Vector3 a, Vector3 b, Vector3 c) { return a * weights.of[0] + b * weights.of[1] + c * weights.of[2]; };
    surface.places.push_back(mixed(surface.places, vector));
    if (!surface.normals.empty())
        surface.normals.push_back(normalized(mixed(surface.normals, vector)));
    if (!surface.texture_places.empty())
        surface.texture_places.push_back(mixed(surface.texture_places, [&](auto a, auto b, auto c) {
            return TexturePlace{number(a.u, b.u, c.u), number(a.v, b.v, c.v)};
        }));
    if (!surface.colors.empty())
        surface.colors.push_back(surface.colors[between[0]]); // a wall has one
    for (std::vector<FourFloats>& extra : surface.extra)
        if (!extra.empty())
            extra.push_back(extra[between[0]]); // likewise
    return std::uint32_t(surface.places.size() - 1);
}

} // namespace

void Passage::Side::meet(double at)
{
    from = std::min(from, at);
    to = std::max(to, at);
}

Passage Passage::of(const Record& object)
{
    const double bearing = radians(object.number("rot"));
    return {.centre = {object.number("x"), object.number("z")},
        .axis = {std::sin(bearing), -std::cos(bearing)},
        .width = object.number("width", 3.5),
        .height = object.number("height", 3.2),
        .length = object.number("length", 80),
        .cuts_parallel = object.flag("cut_parallel")};
}

bool Passage::cut(Surface& building, double foot, Sides* sides) const
{
    const double top = foot + height;
    bool is_met = false;
    Surface left = building;
    left.indices.clear();
    for (std::size_t i = 0; i + 2 < building.indices.size(); i += 3) {
        const std::uint32_t numbers[] = {building.indices[i], building.indices[i + 1], building.indices[i + 2]};
        const Vector3 places[]
            = {building.places[numbers[0]], building.places[numbers[1]], building.places[numbers[2]]};
        auto keep = [&] { left.indices.insert(left.indices.end(), std::begin(numbers), std::end(numbers)); };
        const std::optional<WallTriangle> wall = WallTriangle::of(places);
        if (!wall || std::min({places[0].y, places[1].y, places[2].y}) >= top) {
            keep();
            continue;
        }
        const auto [low, high] = std::minmax(
            {wall->corners[0].x, wall->corners[1].x, wall->corners[2].x}, [](double a, double b) { return a < b; });
        const double across = dot(wall->along, side());
        double from = -ALL, to = ALL;
        if (std::abs(across) < LEAST_CROSSING) {
            if (!cuts_parallel || !std::all_of(std::begin(places), std::end(places), [&](Vector3 place) {
                    const Vector2 way = flat(place) - centre;
                    return std::abs(dot(way, side())) <= width / 2 && std::abs(dot(way, axis)) <= length / 2;
                })) {
                keep();
                continue;
            }
        } else {
            const Vector2 start = flat(places[0]);
            const double at = dot(start, wall->along), off = dot(start - centre, side());
            auto meets = [&](double line) { return at + (line - off) / across; }; // along the wall
            auto on_axis = [&](double along) { return dot(start + wall->along * (along - at) - centre, axis); };
            const double minus = meets(-width / 2), plus = meets(width / 2);
            from = std::min(minus, plus);
            to = std::max(minus, plus);
            if (std::abs(on_axis(meets(0))) > length / 2 || to <= low || from >= high) {
                keep();
                continue;
            }
            is_met = true;
            if (sides) {
                sides->minus.meet(on_axis(minus));
                sides->plus.meet(on_axis(plus));
            }
        }
        const Outline gate = {{from, foot - 1}, {to, foot - 1}, {to, top}, {from, top}};
        for (const Piece& piece : cut_out({wall->corners}, {gate})) {
            std::vector<int> corners;
            if (piece.is_hole || !triangulate(piece.outline, corners))
                continue;
            for (std::size_t k = 0; k + 2 < corners.size(); k += 3) {
                std::uint32_t made[3];
                for (std::size_t n = 0; n < 3; ++n)
                    made[n]
                        = add_corner(left, numbers, weights(wall->corners, piece.outline[std::size_t(corners[k + n])]));
                const Vector3 a = left.places[made[0]], b = left.places[made[1]], c = left.places[made[2]];
                if (::dot(cross(b - a, c - a), wall->normal) < 0)
                    std::swap(made[1], made[2]);
                left.indices.insert(left.indices.end(), std::begin(made), std::end(made));
            }
        }
    }
    if (is_met)
        building = std::move(left);
    return is_met;
}

bool Passage::cut(CityModel& city, const std::string& name, Sides* sides) const
{
    CityMesh* building = city.child<CityMesh>(name);
    if (!building || building->is_ground())
        warn("Durchfahrt: Haus %s nicht (oder nicht mit genau einer Flaeche) in der Karte gefunden.", name);
    else if (building->cut(*this, sides))
        return true;
    else
        warn("Durchfahrt in %s: Die Mittellinie trifft keine Wand (x, z, rot pruefen).", name);
    return false;
}

int Passage::apply(CityModel& city, const std::vector<Record>& objects)
{
    int count = 0;
    for (const Record& object : objects) {
        if (object.text("type") != "passage")
            continue;
        const std::string name = object.text("mesh");
        const Passage passage = of(object);
        Sides sides;
        if (!passage.cut(city, name, &sides))
            continue;
        if (CityMesh& building = *city.child<CityMesh>(name); object.flag("interior", true))
            passage._line(building, building.box().low.y, sides);
        ++count;
    }
    return count;
}

void Passage::_line(Node3D& building, double foot, const Sides& sides) const
{
    constexpr double LAMP_SPACING = 6;
    constexpr Finish WALLS{{0.8, 0.78, 0.74}, 0.95f, nullptr, 0, 0, 0.4f};
    constexpr Finish CEILING{{0.62, 0.6, 0.58}, 0.95f, nullptr, 0, 0, 0.4f};
    const double half = width / 2, top = foot + height;
    auto point = [&](double along, double across, double y) {
        const Vector2 at = centre + axis * along + side() * across;
        return lifted(at, y);
    };
    const auto& [minus, plus] = sides;
    Surface walls, ceiling;
    walls.add_quad(point(minus.from, -half, foot), point(minus.from, -half, top), point(minus.to, -half, top),
        point(minus.to, -half, foot));
    walls.add_quad(point(plus.to, half, foot), point(plus.to, half, top), point(plus.from, half, top),
        point(plus.from, half, foot));
    ceiling.add_quad(point(minus.to, -half, top), point(minus.from, -half, top), point(plus.from, half, top),
        point(plus.to, half, top));
    Node3D& lining = building.add<Node3D>("Durchfahrt_" + building.name());
    Triangles solid;
    for (const Surface* surface : {&walls, &ceiling})
        solid.add({surface->places, {surface->indices.begin(), surface->indices.end()}});
    lining.add<StaticBody>(Shape(solid, Shape::OPEN), WORLD, "Solid");
    if (!building.has_display())
        return;
    walls.material = material_of(WALLS);
    ceiling.material = material_of(CEILING);
    for (Surface* surface : {&walls, &ceiling})
        lining.add<MeshInstance>("", share<Mesh>(std::move(*surface)));
    const double from = std::min(minus.from, plus.from), length = std::max(minus.to, plus.to) - from;
    const int count = std::max(1, int(std::lround(length / LAMP_SPACING)));
    for (int i = 0; i < count; ++i) {
        PointLight& lamp = lining.add<PointLight>("Lampe");
        lamp.position = point(from + length * (i + 0.5) / count, 0, top - 0.3);
        lamp.color = {1, 0.95, 0.85};
        lamp.energy = 0.7f;
        lamp.range = 7;
        lamp.fade_from = 60;
    }
}
