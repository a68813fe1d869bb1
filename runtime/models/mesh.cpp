#include "models/mesh.h"

#include "models/material.h"

#include <cstring>
#include <unordered_map>

void Surface::add_triangle(Vector3 a, Vector3 b, Vector3 c, Color color)
{
    auto first = static_cast<std::uint32_t>(places.size());
    places.insert(places.end(), {a, b, c});
    normals.insert(normals.end(), 3, face_normal(a, b, c));
    texture_places.insert(texture_places.end(), {{0, 1}, {0, 0}, {1, 0}});
    colors.insert(colors.end(), 3, ByteColor(color));
    indices.insert(indices.end(), {first, first + 1, first + 2});
}

void Surface::add_quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color color)
{
    auto first = static_cast<std::uint32_t>(places.size());
    places.insert(places.end(), {a, b, c, d});
    normals.insert(normals.end(), 4, face_normal(a, b, c));
    texture_places.insert(texture_places.end(), {{0, 1}, {0, 0}, {1, 0}, {1, 1}});
    colors.insert(colors.end(), 4, ByteColor(color));
    indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

template<class T>
static void append(std::vector<T>& to, const std::vector<T>& from, std::size_t before, std::size_t count)
{
    if (to.empty() && from.empty())
        return;
    to.resize(before); // what one side lacks gets its default value
    to.insert(to.end(), from.begin(), from.end());
    to.resize(before + count);
}

void Surface::add(const Surface& other, const Transform& where, Color tint)
{
    std::size_t before = places.size(), count = other.places.size();
    Vector3 x = where.axis(0), y = where.axis(1), z = where.axis(2);
    bool is_mirrored = dot(cross(x, y), z) < 0;
    Vector3 stretch{1 / std::max(x.length_squared(), 1e-12f), 1 / std::max(y.length_squared(), 1e-12f),
        1 / std::max(z.length_squared(), 1e-12f)}; // normals under uneven scale
    if (before && normals.empty())
        make_normals();
    // Nothing is reserved: thousands of small things come one after the other, and each would move all before it.
    for (Vector3 place : other.places)
        places.push_back(where * place);
    if (other.normals.empty()) {
        Surface copy;
        copy.places = other.places;
        copy.indices = other.indices;
        copy.make_normals();
        for (Vector3 normal : copy.normals)
            normals.push_back(normalized(where.turned(normal * stretch)));
    } else {
        for (Vector3 normal : other.normals)
            normals.push_back(normalized(where.turned(normal * stretch)));
    }
    append(texture_places, other.texture_places, before, count);
    append(colors, other.colors, before, count);
    if (!(tint == WHITE)) {
        colors.resize(before + count);
        for (std::size_t i = before; i < colors.size(); ++i) {
            Color c = colors[i];
            colors[i] = Color(c.r * tint.r, c.g * tint.g, c.b * tint.b, c.a * tint.a);
        }
    }
    if (other.influences) { // all parts of a skinned mesh have as many
        influences = other.influences;
        joints.resize(before * static_cast<std::size_t>(influences));
        weights.resize(joints.size());
        joints.insert(joints.end(), other.joints.begin(), other.joints.end());
        weights.insert(weights.end(), other.weights.begin(), other.weights.end());
    }
    append(extra[0], other.extra[0], before, count);
    append(extra[1], other.extra[1], before, count);
    auto shift = static_cast<std::uint32_t>(before);
    for (std::size_t i = 0; i + 2 < other.indices.size(); i += 3) {
        indices.push_back(other.indices[i] + shift);
        indices.push_back(other.indices[i + (is_mirrored ? 2 : 1)] + shift);
        indices.push_back(other.indices[i + (is_mirrored ? 1 : 2)] + shift);
    }
}

void Surface::make_normals()
{
    struct Hash {
        std::size_t operator()(const Vector3& p) const
        {
            std::uint32_t bits[3];
            std::memcpy(bits, &p, sizeof bits);
            return (bits[0] * 73856093u) ^ (bits[1] * 19349663u) ^ (bits[2] * 83492791u);
        }
    };
    std::unordered_map<Vector3, Vector3, Hash> sums;
    sums.reserve(places.size());
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        Vector3 a = places[indices[i]], b = places[indices[i + 1]], c = places[indices[i + 2]];
        Vector3 normal = face_normal(a, b, c);
        for (Vector3 corner : {a, b, c})
            sums[corner + Vector3{}] += normal; // -0 becomes 0
    }
    normals.resize(places.size());
    for (std::size_t i = 0; i < places.size(); ++i)
        normals[i] = normalized(sums[places[i] + Vector3{}]);
}

void Surface::shrink()
{
    places.shrink_to_fit();
    normals.shrink_to_fit();
    texture_places.shrink_to_fit();
    colors.shrink_to_fit();
    indices.shrink_to_fit();
    joints.shrink_to_fit();
    weights.shrink_to_fit();
    for (std::vector<FourFloats>& numbers : extra)
        numbers.shrink_to_fit();
}

Box3 Surface::bounds() const
{
    Box3 box;
    for (Vector3 place : places)
        box.add(place);
    return box;
}

void Mesh::pack()
{
    bounds(); // measured while there is something to measure
    packed.clear();
    for (Surface& surface : surfaces) {
        packed.emplace_back(PackedSurface(surface));
        Surface empty;
        empty.material = std::move(surface.material);
        surface = std::move(empty);
    }
}

void Mesh::changed()
{
    _has_bounds = false;
    ++_version;
}

const Box3& Mesh::bounds() const
{
    if (!_has_bounds) {
        _bounds = {};
        for (const Surface& surface : surfaces)
            _bounds.add(surface.bounds());
        _has_bounds = true;
    }
    return _bounds;
}

int Mesh::triangles() const
{
    std::size_t count = 0;
    for (const Surface& surface : surfaces)
        count += surface.indices.size() / 3;
    for (const SqueezedSurface& surface : packed)
        count += static_cast<std::size_t>(surface.triangles());
    return static_cast<int>(count);
}
