#include "game/maps/town/ground_holes.h"

#include "base/text.h"

#include <cmath>

void GroundHoles::add(Vector2 centre, Vector2 axis, Vector2 half)
{
    if (_holes.size() >= MOST)
        return warn("Zu viele Loecher im Kartenboden (max. %d).", MOST);
    _holes.push_back({centre, axis / axis.length(), half});
}

// Distance along the hole's axis and across it.
static Vector2 in_hole(const TurnedRect& hole, Vector2 point)
{
    Vector2 d = point - hole.centre;
    return {d.x * hole.axis.x + d.y * hole.axis.y, d.y * hole.axis.x - d.x * hole.axis.y};
}

bool GroundHoles::contains(Vector2 point, double margin) const
{
    for (const TurnedRect& hole : _holes) {
        Vector2 at = in_hole(hole, point);
        if (std::abs(at.x) < hole.half.x + margin && std::abs(at.y) < hole.half.y + margin)
            return true;
    }
    return false;
}

bool GroundHoles::touches(const Box3& box) const
{
    for (const TurnedRect& hole : _holes) {
        double reach = hole.half.length();
        if (hole.centre.x >= box.low.x - reach && hole.centre.x <= box.high.x + reach
            && hole.centre.y >= box.low.z - reach && hole.centre.y <= box.high.z + reach)
            return true;
    }
    return false;
}

namespace {

struct Corner {
    Vector3 place, normal;
    TexturePlace texture;
    Color color;
    FourFloats extra[2]; // the same all over a face
};
using Face = std::vector<Corner>; // convex

Corner between(const Corner& a, const Corner& b, float share)
{
    return {mix(a.place, b.place, share), mix(a.normal, b.normal, share),
        {a.texture.u + (b.texture.u - a.texture.u) * share, a.texture.v + (b.texture.v - a.texture.v) * share},
        a.color.mixed(b.color, share), {a.extra[0], a.extra[1]}};
}

// The part of the face on the positive side of a line, and what is left of it.
void split(const Face& face, Vector2 normal, double distance, Face& inside, Face& outside)
{
    auto height = [&](const Corner& c) { return c.place.x * normal.x + c.place.z * normal.y - distance; };
    for (std::size_t i = 0; i < face.size(); ++i) {
        const Corner &a = face[i], &b = face[(i + 1) % face.size()];
        double ha = height(a), hb = height(b);
        (ha >= 0 ? outside : inside).push_back(a);
        if ((ha >= 0) != (hb >= 0)) {
            Corner c = between(a, b, static_cast<float>(ha / (ha - hb)));
            inside.push_back(c);
            outside.push_back(c);
        }
    }
}

} // namespace

void GroundHoles::cut(Surface& flat) const
{
    if (!touches(flat.bounds()))
        return;
    auto corner = [&](std::uint32_t i) {
        Corner found{flat.places[i], i < flat.normals.size() ? flat.normals[i] : UP,
            i < flat.texture_places.size() ? flat.texture_places[i] : TexturePlace{},
            i < flat.colors.size() ? Color(flat.colors[i]) : WHITE, {}};
        for (int k : {0, 1})
            if (!flat.extra[k].empty())
                found.extra[k] = flat.extra[k][i];
        return found;
    };
    std::vector<std::uint32_t> kept;
    std::vector<Face> cut_faces;
    for (std::size_t i = 0; i + 2 < flat.indices.size(); i += 3) {
        Face whole = {corner(flat.indices[i]), corner(flat.indices[i + 1]), corner(flat.indices[i + 2])};
        std::vector<Face> faces = {whole};
        bool was_cut = false;
        for (const TurnedRect& hole : _holes) {
            std::vector<Face> rest;
            for (Face& face : faces) {
                Vector2 across = {-hole.axis.y, hole.axis.x};
                Face before = face;
                std::vector<Face> pieces; // all round the hole; what stays inside all four lines is gone
                for (auto [normal, half] : {std::pair{hole.axis, hole.half.x}, {hole.axis * -1, hole.half.x},
                         {across, hole.half.y}, {across * -1, hole.half.y}}) {
                    Face inside, outside;
                    double middle = hole.centre.x * normal.x + hole.centre.y * normal.y;
                    split(face, normal, middle + half, inside, outside);
                    if (outside.size() > 2)
                        pieces.push_back(std::move(outside));
                    face = std::move(inside);
                    if (face.size() < 3)
                        break;
                }
                if (face.size() < 3) { // beside the hole
                    rest.push_back(std::move(before));
                    continue;
                }
                was_cut = true;
                for (Face& piece : pieces)
                    rest.push_back(std::move(piece));
            }
            faces = std::move(rest);
        }
        if (!was_cut)
            kept.insert(kept.end(), flat.indices.begin() + long(i), flat.indices.begin() + long(i) + 3);
        else
            for (Face& face : faces)
                cut_faces.push_back(std::move(face));
    }
    flat.indices = std::move(kept);
    for (const Face& face : cut_faces) {
        auto first = static_cast<std::uint32_t>(flat.places.size());
        for (const Corner& c : face) {
            flat.places.push_back(c.place);
            if (!flat.normals.empty())
                flat.normals.push_back(c.normal);
            if (!flat.texture_places.empty())
                flat.texture_places.push_back(c.texture);
            if (!flat.colors.empty())
                flat.colors.push_back(c.color);
            for (int k : {0, 1})
                if (!flat.extra[k].empty())
                    flat.extra[k].push_back(c.extra[k]);
        }
        for (std::uint32_t k = 1; k + 1 < face.size(); ++k)
            flat.indices.insert(flat.indices.end(), {first, first + k, first + k + 1});
    }
}
