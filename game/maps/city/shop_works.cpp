#include "game/maps/city/shop_works.h"

#include "base/text.h"
#include "game/maps/city/finish.h"
#include "math/placing.h"
#include "models/shapes.h"

#include <cmath>

namespace {

constexpr float GOODS_SEEN = 45; // through the glass

constexpr struct {
    bool is_indoors;
    Finish finish;
} ROWS[ShopWorks::STUFFS] = {
    [ShopWorks::FLOOR] = {true, {WHITE, 1, "tex:shop/teppich_grau.png@0.5"}},
    [ShopWorks::CEILING] = {true, {WHITE, 0.95f, "tex:shop/decke_raster.png@0.8333"}},
    [ShopWorks::WALL] = {true, {{0.9, 0.89, 0.86}}},
    [ShopWorks::SLAT] = {true, {WHITE, 0.7f, "tex:shop/lamelle.png@10"}},
    [ShopWorks::SIGN] = {true, {{0.05, 0.05, 0.055}, 0.7f}},
    [ShopWorks::ROD] = {true, {{0.72, 0.72, 0.7}}},
    [ShopWorks::SHELF] = {true, {{0.1, 0.1, 0.11}, 0.9f, nullptr, 0, 0.5f}},
    [ShopWorks::LED] = {true, {}},
    [ShopWorks::CANOPY] = {false, {{0.86, 0.83, 0.77}}},
    [ShopWorks::OUTER_WALL] = {false, {{0.9, 0.89, 0.86}}},
    [ShopWorks::PILLAR] = {false, {{0.72, 0.72, 0.7}}},
    [ShopWorks::PANEL] = {false, {{0.6, 0.62, 0.64}}},
    [ShopWorks::GLASS] = {true, {}},
};

} // namespace

ShopWorks::ShopWorks(Node3D& shop, Vector2 size)
    : _pieces(shop, HousePlan({}, float(size.x), float(size.y), false), HouseMaterials::IN_HALL)
{
    _pieces.inside_to = GOODS_SEEN;
    _pieces.daylight.add({0, 4});
}

Vector3 ShopWorks::local(Vector2 at, double height) const { return lifted(at, height) - _pieces.house.position; }

StaticBatch::Look ShopWorks::_look(Stuff stuff)
{
    const auto& [is_indoors, finish] = ROWS[stuff];
    if (stuff == GLASS) {
        StaticBatch::Look look = _pieces.materials.find("shop_glass");
        look.shadow = Visual::NONE;
        return look;
    }
    if (stuff == LED)
        return _pieces.materials.find("led");
    if (is_indoors)
        return finish.picture ? _pieces.materials.texture(finish.picture, finish.roughness)
                              : _pieces.materials.plain(finish.color, {finish.roughness, finish.metallic});
    if (!_outside[stuff])
        _outside[stuff] = material_of(finish);
    return {.material = _outside[stuff]};
}

void ShopWorks::_add(const Surface& surface, const Transform& place, Stuff stuff)
{
    if (!is_seen())
        return;
    if (ROWS[stuff].is_indoors && stuff != GLASS)
        _pieces.add(surface, place, _look(stuff));
    else
        _pieces.add_outside(surface, place, _look(stuff));
}

static Transform along(Vector3 from, Vector3 to, float height)
{
    return upright_along(normalized((to - from).flat()), ((from + to) * 0.5f).flat() + UP * height);
}

void ShopWorks::wall(Vector2 from, Vector2 to, double thickness, Range height, Stuff stuff, Body body)
{
    const Vector3 size{float((to - from).length()), float(height.length()), float(thickness)};
    _add(make_box(size), along(local(from, 0), local(to, 0), float(height.middle())), stuff);
    if (body == SOLID)
        block(from, to, thickness, height);
}

void ShopWorks::block(Vector2 from, Vector2 to, double thickness, Range height)
{
    _pieces.solid.add_box({float((to - from).length()), float(height.length()), float(thickness)},
        along(local(from, 0), local(to, 0), float(height.middle())));
}

void ShopWorks::ramp(Vector3 from, Vector3 to, double width)
{
    constexpr float THICKNESS = 0.16f;
    const Transform place = slope_between(from, to, THICKNESS);
    const Vector3 size{float(width), THICKNESS, from.distance(to)};
    _pieces.solid.add_box(size, place);
    if (is_seen())
        _pieces.add_outside(make_box(size), place, _look(FLOOR));
}

void ShopWorks::sheet(const Outline& outline, double height, bool faces_up, Stuff stuff)
{
    constexpr double SQUARE = 2.5; // so that the light of the windows has corners to lie in
    if (std::vector<int> whole; !triangulate(outline, whole))
        return warn("Laden: Grundriss laesst sich nicht in Dreiecke zerlegen.");
    const Vector3 normal = faces_up ? UP : -UP;
    const Rect all = bounds_of(outline);
    for (double x = all.x; x < all.right(); x += SQUARE)
        for (double z = all.y; z < all.bottom(); z += SQUARE)
            for (const Piece& piece :
                common_part({outline}, {{{x, z}, {x + SQUARE, z}, {x + SQUARE, z + SQUARE}, {x, z + SQUARE}}})) {
                std::vector<int> corners;
                if (!triangulate(piece.outline, corners))
                    continue;
                Surface flat;
                for (Vector2 corner : piece.outline) {
                    flat.places.push_back(local(corner, height));
                    flat.normals.push_back(normal);
                    const float light = _pieces.daylight.at(flat.places.back() + normal * 0.05f).on(normal);
                    flat.colors.push_back(Color{1, 1, 1, light});
                }
                const bool turns = (signed_area(piece.outline) > 0) != faces_up;
                for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
                    const std::uint32_t face[] = {std::uint32_t(corners[i]),
                        std::uint32_t(corners[i + (turns ? 2 : 1)]), std::uint32_t(corners[i + (turns ? 1 : 2)])};
                    flat.indices.insert(flat.indices.end(), std::begin(face), std::end(face));
                    _pieces.solid.add_face(flat.places[face[0]], flat.places[face[1]], flat.places[face[2]]);
                }
                if (is_seen())
                    _pieces.add_outside(flat, {}, _look(stuff));
            }
}

void ShopWorks::slab(const Outline& outline, Range height, Stuff stuff)
{
    std::vector<int> corners;
    if (!triangulate(outline, corners))
        return warn("Laden: Vordach laesst sich nicht in Dreiecke zerlegen.");
    Outline flat;
    for (Vector2 corner : outline) {
        const Vector3 at = local(corner, 0);
        flat.push_back({at.x, at.z});
    }
    const Surface whole = make_slab(flat, float(height.from), float(height.to));
    _pieces.solid.add({whole.places, {whole.indices.begin(), whole.indices.end()}});
    _add(whole, {}, stuff);
    // It has no underside.
    sheet(outline, height.from, false, stuff);
}

void ShopWorks::model(const char* name, const Transform& place)
{
    if (is_seen())
        _pieces.add_model(format("airsoftshop/%s.glb", name), place);
}

void ShopWorks::window(Vector2 from, Vector2 to, Vector2 out, Range height)
{
    constexpr double LONGEST = 4;
    const Vector2 way = to - from;
    const int count = std::max(1, int(std::ceil(way.length() / LONGEST)));
    for (int i = 0; i < count; ++i)
        _pieces.daylight.add_window({local(from + way * ((i + 0.5) / count), height.middle()), lifted(out, 0),
            float(way.length() / count * height.length())});
}

void ShopWorks::place() { _pieces.place(); }
