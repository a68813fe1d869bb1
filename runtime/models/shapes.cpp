#include "models/shapes.h"

#include "math/polygon.h"
#include "math/scalar.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

struct Point {
    Vector3 place, normal;
};

// A skin of quads: `point(u, v)` runs round the shape with u (clockwise from above) and up it with v, both 0 to 1.
template<class PointAt>
void add_skin(Surface& surface, int columns, int rows, PointAt point)
{
    const auto first = static_cast<std::uint32_t>(surface.places.size());
    const auto wide = static_cast<std::uint32_t>(columns) + 1;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float u = static_cast<float>(column) / static_cast<float>(columns);
            const float v = static_cast<float>(row) / static_cast<float>(rows);
            const Point p = point(u, v);
            surface.places.push_back(p.place);
            surface.normals.push_back(normalized(p.normal));
            surface.texture_places.push_back({u, 1 - v});
        }
    for (std::uint32_t row = 0; row < static_cast<std::uint32_t>(rows); ++row)
        for (std::uint32_t column = 0; column + 1 < wide; ++column) {
            const std::uint32_t low = first + row * wide + column, high = low + wide;
            for (auto [a, b, c] : {std::array{low, high + 1, high}, std::array{low, low + 1, high + 1}})
                if (surface.places[a] != surface.places[b] && surface.places[b] != surface.places[c]
                    && surface.places[a] != surface.places[c])
                    surface.indices.insert(surface.indices.end(), {a, b, c});
        }
}

Vector3 around(float u)
{
    const float angle = u >= 1 ? 0 : u * static_cast<float>(TAU);
    return {std::cos(angle), 0, std::sin(angle)};
}

void add_lid(Surface& surface, float radius, float height, int sides, bool faces_up)
{
    if (radius <= 0)
        return;
    const auto middle = static_cast<std::uint32_t>(surface.places.size());
    const Vector3 normal = faces_up ? UP : -UP;
    surface.places.push_back({0, height, 0});
    surface.texture_places.push_back({0.5f, 0.5f});
    for (int i = 0; i <= sides; ++i) {
        const Vector3 out = around(static_cast<float>(i) / static_cast<float>(sides));
        surface.places.push_back(out * radius + Vector3{0, height, 0});
        surface.texture_places.push_back({0.5f + out.x / 2, 0.5f + out.z / 2});
    }
    surface.normals.resize(surface.places.size(), normal);
    for (std::uint32_t i = 1; i <= static_cast<std::uint32_t>(sides); ++i)
        surface.indices.insert(
            surface.indices.end(), {middle, middle + i + (faces_up ? 0u : 1u), middle + i + (faces_up ? 1u : 0u)});
}

} // namespace

Surface make_box(Vector3 size)
{
    const Vector3 h = size * 0.5f;
    auto corner = [&](int x, int y, int z) { return Vector3{h.x * float(x), h.y * float(y), h.z * float(z)}; };
    Surface out;
    out.add_quad(corner(-1, -1, 1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, -1, 1));
    out.add_quad(corner(1, -1, -1), corner(1, 1, -1), corner(-1, 1, -1), corner(-1, -1, -1));
    out.add_quad(corner(1, -1, 1), corner(1, 1, 1), corner(1, 1, -1), corner(1, -1, -1));
    out.add_quad(corner(-1, -1, -1), corner(-1, 1, -1), corner(-1, 1, 1), corner(-1, -1, 1));
    out.add_quad(corner(-1, 1, 1), corner(-1, 1, -1), corner(1, 1, -1), corner(1, 1, 1));
    out.add_quad(corner(-1, -1, -1), corner(-1, -1, 1), corner(1, -1, 1), corner(1, -1, -1));
    return out;
}

Surface make_cushion(Vector3 size, float rounding)
{
    const float round = std::min(std::min(rounding, size.x / 2), std::min(size.y, size.z) / 2);
    const Vector3 core = size * 0.5f - Vector3{round, round, round};
    const Surface box = make_box(size);
    Surface out;
    for (std::size_t side = 0; side < box.places.size(); side += 4) { // a strip along each edge, bent over it
        const Vector3 origin = box.places[side], up = box.places[side + 1] - origin,
                      along = box.places[side + 3] - origin;
        const float u[] = {0, round / along.length(), 1 - round / along.length(), 1};
        const float v[] = {0, round / up.length(), 1 - round / up.length(), 1};
        const std::uint32_t first = std::uint32_t(out.places.size());
        for (float a : u)
            for (float b : v) {
                const Vector3 place = origin + along * a + up * b;
                const Vector3 inner = highest(lowest(place, core), -core), normal = normalized(place - inner);
                out.places.push_back(inner + normal * round);
                out.normals.push_back(normal);
                out.texture_places.push_back({a, 1 - b});
            }
        for (std::uint32_t i = 0; i < 3; ++i)
            for (std::uint32_t k = 0; k < 3; ++k) {
                const std::uint32_t at = first + i * 4 + k;
                for (std::uint32_t corner : {at, at + 1, at + 5, at, at + 5, at + 4})
                    out.indices.push_back(corner);
            }
    }
    return out;
}

Surface make_plate(float width, float height)
{
    const float x = width / 2, y = height / 2;
    Surface out;
    out.add_quad({-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0});
    return out;
}

Surface make_floor(float width, float depth, float repeats)
{
    const float x = width / 2, z = depth / 2;
    Surface out;
    out.add_quad({-x, 0, z}, {-x, 0, -z}, {x, 0, -z}, {x, 0, z});
    for (TexturePlace& place : out.texture_places)
        place = {place.u * repeats, place.v * repeats};
    return out;
}

Surface make_ball(Vector3 radii, int around_count, int rings)
{
    Surface out;
    add_skin(out, around_count, rings, [&](float u, float v) -> Point {
        const float angle = (v - 0.5f) * static_cast<float>(PI), flat = v <= 0 || v >= 1 ? 0 : std::cos(angle);
        const Vector3 way = around(u) * flat + UP * std::sin(angle);
        return {way * radii, way * Vector3{1 / radii.x, 1 / radii.y, 1 / radii.z}};
    });
    return out;
}

Surface make_sphere(float radius, int around_count, int rings, bool is_half)
{
    if (!is_half)
        return make_ball({radius, radius, radius}, around_count, rings);
    Surface out;
    add_skin(out, around_count, rings, [&](float u, float v) -> Point {
        const float angle = v * static_cast<float>(PI) / 2;
        const Vector3 way = around(u) * (v >= 1 ? 0 : std::cos(angle)) + UP * std::sin(angle);
        return {way * radius, way};
    });
    return out;
}

Surface make_cylinder(float bottom, float top, float height, int around_count, bool has_ends)
{
    Surface out;
    add_skin(out, around_count, 1, [&](float u, float v) -> Point {
        const Vector3 way = around(u);
        return {way * (bottom + (top - bottom) * v) + Vector3{0, (v - 0.5f) * height, 0},
            way * height + Vector3{0, bottom - top, 0}};
    });
    if (has_ends) {
        add_lid(out, top, height / 2, around_count, true);
        add_lid(out, bottom, -height / 2, around_count, false);
    }
    return out;
}

Surface make_capsule(float radius, float height, int around_count, int rings)
{
    const float straight = std::max(height / 2 - radius, 0.f);
    Surface out;
    add_skin(out, around_count, rings * 2 + 1, [&](float u, float v) -> Point {
        const int row = static_cast<int>(std::lround(v * static_cast<float>(rings * 2 + 1)));
        const bool is_upper = row > rings;
        const float share = static_cast<float>(is_upper ? row - rings - 1 : row) / static_cast<float>(rings);
        const float angle = (is_upper ? share : share - 1) * static_cast<float>(PI) / 2;
        const float flat = row == 0 || row == rings * 2 + 1 ? 0 : std::cos(angle);
        const Vector3 way = around(u) * flat + UP * std::sin(angle);
        return {way * radius + Vector3{0, is_upper ? straight : -straight, 0}, way};
    });
    return out;
}

Surface make_torus(float inner, float outer, int around_count, int sides)
{
    const float thick = (outer - inner) / 2, middle = (outer + inner) / 2;
    Surface out;
    add_skin(out, around_count, sides, [&](float u, float v) -> Point {
        const float angle = v >= 1 ? 0 : v * static_cast<float>(TAU);
        const Vector3 way = around(u), normal = way * std::cos(angle) + UP * std::sin(angle);
        return {way * middle + normal * thick, normal};
    });
    return out;
}

Surface make_prism(Vector3 size)
{
    const Vector3 h = size * 0.5f;
    const Vector3 left_front{-h.x, -h.y, h.z}, left_back{-h.x, -h.y, -h.z}, right_front{h.x, -h.y, h.z},
        right_back{h.x, -h.y, -h.z}, front{0, h.y, h.z}, back{0, h.y, -h.z};
    Surface out;
    out.add_quad(left_back, back, front, left_front);
    out.add_quad(right_front, front, back, right_back);
    out.add_quad(left_back, left_front, right_front, right_back);
    out.add_triangle(left_front, front, right_front);
    out.add_triangle(right_back, back, left_back);
    return out;
}

Surface make_slab(const std::vector<Vector2>& outline, float bottom, float top)
{
    Surface out;
    const std::size_t count = outline.size();
    const bool is_clockwise = signed_area(outline) > 0; // seen from above, z running down
    auto at = [&](std::size_t i, float y) {
        return Vector3{static_cast<float>(outline[i % count].x), y, static_cast<float>(outline[i % count].y)};
    };
    float along = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t a = is_clockwise ? i : count - i, b = is_clockwise ? i + 1 : count - i - 1;
        const float next = along + at(a, 0).distance(at(b, 0));
        const std::size_t first = out.texture_places.size();
        out.add_quad(at(b, bottom), at(b, top), at(a, top), at(a, bottom));
        for (std::size_t k = 0; k < 4; ++k) // metres along the wall and down from its top
            out.texture_places[first + k] = {k < 2 ? next : along, k == 1 || k == 2 ? 0 : top - bottom};
        along = next;
    }
    std::vector<int> corners;
    if (triangulate(outline, corners))
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            auto corner = [&](std::size_t k) { return at(static_cast<std::size_t>(corners[i + k]), top); };
            const std::size_t first = out.texture_places.size();
            out.add_triangle(corner(0), corner(is_clockwise ? 1 : 2), corner(is_clockwise ? 2 : 1));
            for (std::size_t k = first; k < first + 3; ++k)
                out.texture_places[k] = {out.places[k].x, out.places[k].z};
        }
    return out;
}
