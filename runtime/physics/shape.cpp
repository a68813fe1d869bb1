#include "physics/shape.h"

#include "math/scalar.h"
#include "physics/shape_data.h"

#include <algorithm>
#include <cmath>
#include <map>

void Triangles::add(const Triangles& more, const Transform& place)
{
    const int first = static_cast<int>(corners.size());
    const Vector3 size = place.scale();
    const bool is_mirrored = size.x * size.y * size.z < 0;
    for (Vector3 corner : more.corners)
        corners.push_back(place * corner);
    for (std::size_t i = 0; i + 2 < more.faces.size(); i += 3) {
        const int b = is_mirrored ? 2 : 1;
        for (int corner : {more.faces[i], more.faces[i + b], more.faces[i + 3 - b]})
            faces.push_back(first + corner);
    }
}

void Triangles::add_face(Vector3 a, Vector3 b, Vector3 c)
{
    for (Vector3 corner : {a, b, c}) {
        faces.push_back(static_cast<int>(corners.size()));
        corners.push_back(corner);
    }
}

void Triangles::add_box(Vector3 size, const Transform& middle)
{
    Triangles box;
    for (int i = 0; i < 8; ++i)
        box.corners.push_back(size * Vector3{i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f});
    box.faces
        = {0, 1, 3, 0, 3, 2, 4, 6, 7, 4, 7, 5, 0, 4, 5, 0, 5, 1, 2, 3, 7, 2, 7, 6, 0, 2, 6, 0, 6, 4, 1, 5, 7, 1, 7, 3};
    add(box, middle);
}

void Triangles::add_cylinder(float radius, float height, const Transform& middle)
{
    const int sides = radius < 0.35f ? 8 : 12; // a town has thousands of trunks and posts
    Triangles made;
    for (int i = 0; i < sides; ++i) {
        const float angle = static_cast<float>(i * TAU / sides);
        for (float y : {-height / 2, height / 2})
            made.corners.push_back({radius * std::cos(angle), y, radius * std::sin(angle)});
    }
    auto face = [&](int a, int b, int c) { made.faces.insert(made.faces.end(), {a, b, c}); };
    for (int i = 0; i < sides; ++i) {
        const int low = 2 * i, next = 2 * ((i + 1) % sides);
        face(low, next, next + 1);
        face(low, next + 1, low + 1);
        if (i > 0 && next > 0) {
            face(1, low + 1, next + 1);
            face(0, next, low);
        }
    }
    add(made, middle);
}

// Grows the hull point by point: faces that see the new point go, and their rim is joined to it.
void Triangles::add_hull(const std::vector<Vector3>& points)
{
    Box3 box;
    for (Vector3 point : points)
        box.add(point);
    const float flat = box.size().length() * 1e-5f;
    auto far_from = [&](auto distance) { // the farthest point, or -1 when all lie in reach
        int best = -1;
        float most = flat;
        for (std::size_t i = 0; i < points.size(); ++i)
            if (float d = distance(points[i]); d > most)
                most = d, best = static_cast<int>(i);
        return best;
    };
    if (points.empty())
        return;
    const Vector3 start = points[0];
    const int second = far_from([&](Vector3 p) { return p.distance(start); });
    if (second < 0)
        return;
    const Vector3 edge = normalized(points[second] - start);
    const int third = far_from([&](Vector3 p) { return cross(p - start, edge).length(); });
    if (third < 0)
        return;
    const Vector3 normal = face_normal(start, points[second], points[third]);
    const int fourth = far_from([&](Vector3 p) { return std::fabs(dot(p - start, normal)); });
    if (fourth < 0)
        return;

    struct Face {
        int a, b, c;
        Vector3 normal;
    };
    auto face = [&](int a, int b, int c) { return Face{a, b, c, face_normal(points[a], points[b], points[c])}; };
    int base[3] = {0, second, third};
    if (dot(points[fourth] - start, normal) > 0)
        std::swap(base[1], base[2]);
    std::vector<Face> hull = {face(base[0], base[1], base[2])};
    for (int i = 0; i < 3; ++i)
        hull.push_back(face(base[(i + 1) % 3], base[i], fourth));

    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        std::map<std::pair<int, int>, bool> rim; // edges of the faces that go
        std::erase_if(hull, [&](const Face& f) {
            if (dot(points[i] - points[f.a], f.normal) <= flat)
                return false;
            for (auto [from, to] : {std::pair{f.a, f.b}, std::pair{f.b, f.c}, std::pair{f.c, f.a}})
                if (!rim.erase({to, from}))
                    rim[{from, to}] = true;
            return true;
        });
        for (const auto& [rim_edge, _] : rim)
            hull.push_back(face(rim_edge.first, rim_edge.second, i));
    }
    for (const Face& f : hull)
        add_face(points[f.a], points[f.b], points[f.c]);
}

void Triangles::add_height_field(const std::vector<float>& heights, int columns, float cell)
{
    if (columns < 2)
        return;
    const int first = static_cast<int>(corners.size()), rows = static_cast<int>(heights.size()) / columns;
    for (int i = 0; i < rows * columns; ++i)
        corners.push_back({i % columns * cell, heights[i], i / columns * cell});
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            const int north = first + row * columns + column, south = north + columns;
            for (int corner : {north, north + 1, south, north + 1, south + 1, south})
                faces.push_back(corner);
        }
}

Shape::Shape(const Triangles& triangles, Kind kind)
{
    const std::vector<Vector3>& corners = triangles.corners;
    const std::vector<int>& faces = triangles.faces;
    std::vector<BoxTree::Item> items;
    items.reserve(faces.size() / 3);
    for (std::size_t i = 0; i + 2 < faces.size(); i += 3) {
        const Vector3 a = corners[faces[i]], b = corners[faces[i + 1]], c = corners[faces[i + 2]];
        if (!(cross(b - a, c - a).length_squared() > 1e-14f)) // no surface, or not a number
            continue;
        Box3 box;
        box.add(a);
        box.add(b);
        box.add(c);
        items.push_back({box, static_cast<int>(i)});
    }
    if (items.empty())
        return;

    auto data = share<Data>();
    data->kind = kind;
    data->blocks.reserve(items.size() / 3 + 1);
    BoxTree& tree = data->tree;
    tree.build(std::move(items), 4);
    data->bounds = tree.box();
    tree.renumber_leaves([&](int first, int count) {
        Data::Block block{};
        for (int i = 0; i < count; ++i) {
            const int* face = &faces[tree.numbers()[first + i]];
            const Vector3 a = corners[face[0]], to_b = corners[face[1]] - a, to_c = corners[face[2]] - a;
            for (int axis = 0; axis < 3; ++axis) {
                block.a[axis][i] = a[axis];
                block.to_b[axis][i] = to_b[axis];
                block.to_c[axis][i] = to_c[axis];
            }
        }
        data->blocks.push_back(block);
        return static_cast<int>(data->blocks.size()) - 1;
    });
    tree.forget_numbers();
    data->blocks.shrink_to_fit();
    _data = data;
}

Shape Shape::box(Vector3 size, Vector3 middle)
{
    Triangles made;
    made.add_box(size, Transform::at(middle));
    return Shape(made);
}

Shape Shape::cylinder(float radius, float height, Vector3 middle)
{
    Triangles made;
    made.add_cylinder(radius, height, Transform::at(middle));
    return Shape(made);
}

Shape Shape::hull(const std::vector<Vector3>& points)
{
    Triangles made;
    made.add_hull(points);
    return Shape(made);
}

Box3 Shape::bounds() const { return _data ? _data->bounds : Box3(); }

Triangle Shape::Data::triangle(int number) const
{
    const Block& block = blocks[number / 4];
    const int i = number % 4;
    const Vector3 a{block.a[0][i], block.a[1][i], block.a[2][i]};
    return {a, a + Vector3{block.to_b[0][i], block.to_b[1][i], block.to_b[2][i]},
        a + Vector3{block.to_c[0][i], block.to_c[1][i], block.to_c[2][i]}};
}

int Shape::Data::hit(const RayLine& line, float& most, float facing) const
{
    struct Vector {
        Four x, y, z;
    };
    auto load = [](const Four* four) { return Vector{four[0], four[1], four[2]}; };
    auto all = [](Vector3 v) { return Vector{four(v.x), four(v.y), four(v.z)}; };
    auto across = [](const Vector& a, const Vector& b) {
        return Vector{a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    };
    auto along = [](const Vector& a, const Vector& b) { return a.x * b.x + a.y * b.y + a.z * b.z; };

    // Edges count a little wider than they are, so that nothing slips between two faces.
    const Four least = four(-1e-5f), whole = four(1.00001f);
    // Closed shapes are seen from the front only: there the line runs against the outward normal.
    const Four back = four(kind == CLOSED ? 0 : -1e30f);
    const Vector from = all(line.from), way = all(line.way);
    int nearest = -1;
    tree.along(line, most, [&](int number, int) {
        const Block& block = blocks[number];
        const Vector to_b = load(block.to_b), to_c = load(block.to_c);
        const Vector p = across(way, to_c);
        const Four turn = along(to_b, p), share = four(1) / turn;
        const Vector offset{from.x - block.a[0], from.y - block.a[1], from.z - block.a[2]};
        const Vector q = across(offset, to_b);
        const Four u = along(offset, p) * share, v = along(way, q) * share, distance = along(to_c, q) * share;
        int hits = bits((u >= least) & (v >= least) & (u + v <= whole) & (distance >= four(0)) & (distance < four(most))
            & (turn != four(0)) & (turn * four(-facing) > back));
        for (; hits; hits &= hits - 1) {
            const int i = __builtin_ctz(hits);
            if (distance[i] < most) {
                most = distance[i];
                nearest = number * 4 + i;
            }
        }
    });
    return nearest;
}

bool Shape::Data::holds(Vector3 point) const
{
    if (kind != CLOSED || !bounds.touches({point, point}))
        return false;
    // A little aside, since things are often asked about their very middle, where faces meet.
    point.x += 0.000137f;
    point.z += 0.000071f;
    // Faces above count up when they look up, and down when they look down: pieces may overlap.
    int walls = 0;
    const Vector3 up{0, bounds.high.y - point.y + 1, 0};
    float most = 1;
    tree.along(RayLine(point, up), most, [&](int block, int count) {
        for (int i = 0; i < count; ++i) {
            const Triangle face = triangle(block * 4 + i);
            auto side = [&](Vector3 a, Vector3 b) { // seen from above
                return (b.x - a.x) * (point.z - a.z) - (b.z - a.z) * (point.x - a.x) > 0;
            };
            const bool looks_up = side(face.a, face.b);
            if (side(face.b, face.c) != looks_up || side(face.c, face.a) != looks_up)
                continue;
            const Vector3 normal = face_normal(face.a, face.b, face.c), offset = point - face.a;
            if (-(offset.x * normal.x + offset.z * normal.z) / normal.y > offset.y)
                walls += looks_up ? 1 : -1;
        }
    });
    return walls > 0;
}
