#include "game/maps/city/roof_builder.h"

#include "game/core/map_object.h"
#include "game/maps/city/facade_materials.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <cmath>

namespace {

constexpr Color VERGE{0.84, 0.84, 0.82}, SOFFIT{0.70, 0.69, 0.66}, GUTTER{0.46, 0.48, 0.49}, CHIMNEY{0.46, 0.27, 0.22},
    ZINC{0.40, 0.42, 0.43};

double chance(double seed, int salt)
{
    double v = std::sin(seed * 127.1 + salt * 311.7) * 43758.5453;
    return v - std::floor(v);
}

// Texture places in metres along the eaves and down the slope.
void add_slope(Surface& tiles, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color color)
{
    const std::size_t first = tiles.texture_places.size();
    tiles.add_quad(a, b, c, d, color);
    float wide = a.distance(d), tall = a.distance(b), inset = (wide - b.distance(c)) / 2;
    const TexturePlace places[] = {{0, tall}, {inset, 0}, {wide - inset, 0}, {wide, tall}};
    for (std::size_t i = 0; i < 4; ++i)
        tiles.texture_places[first + i] = places[i];
}

} // namespace

RoofBuilder::RoofBuilder(const TownRoof& roof, double seed) : _roof(roof), _seed(seed)
{
    _frame = upright_facing(lifted(roof.along, 0), lifted(roof.centre, roof.bottom));
}

void RoofBuilder::add_tiles(Surface& tiles) const
{
    const double x = _roof.span / 2, z = _roof.length / 2, top = _roof.height;
    const double inset = _roof.shape == FacadeStyle::HIP ? std::min(x, z) : 0;
    for (int side : {-1, 1}) // seen from outside, clockwise from the lower left
        add_slope(tiles, _at(side * x, 0, side * z), _at(0, top, side * (z - inset)), _at(0, top, -side * (z - inset)),
            _at(side * x, 0, -side * z), _roof.color);
    for (int side : {-1, 1}) {
        if (inset <= 0)
            break;
        const std::size_t first = tiles.texture_places.size();
        tiles.add_triangle(
            _at(-side * x, 0, side * z), _at(0, top, side * (z - inset)), _at(side * x, 0, side * z), _roof.color);
        const float tall = float(std::hypot(inset, top));
        const TexturePlace places[] = {{0, tall}, {float(x), 0}, {float(2 * x), tall}};
        for (std::size_t i = 0; i < 3; ++i)
            tiles.texture_places[first + i] = places[i];
    }
}

void RoofBuilder::add_gables(Surface& walls, Color wall, float style) const
{
    if (_roof.shape != FacadeStyle::GABLE)
        return;
    const double x = _roof.span / 2 - ROOF_OVERHANG, z = _roof.length / 2 - ROOF_OVERHANG;
    const double low = _roof.height * ROOF_OVERHANG / (_roof.span / 2) - 0.02;
    const auto eaves = float(_roof.bottom) - GROUND_Y,
               windows = _roof.height < 2.6 ? 0.0f
        : _roof.span > 10.5                 ? 2.0f
                                            : 1.0f;
    for (int side : {-1, 1}) {
        const Vector3 corners[] = {_at(side * x, 0, side * z), _at(side * x, low, side * z),
            _at(0, _roof.height - 0.02, side * z), _at(-side * x, low, side * z), _at(-side * x, 0, side * z)};
        const std::size_t first = walls.places.size();
        walls.add_triangle(corners[4], corners[3], corners[2], wall);
        walls.add_triangle(corners[4], corners[2], corners[0], wall);
        walls.add_triangle(corners[0], corners[2], corners[1], wall);
        for (std::size_t i = first; i < walls.places.size(); ++i) {
            const Vector3 local = _frame.inverse() * walls.places[i];
            walls.texture_places[i] = {float(x) - float(side) * local.x, eaves + local.y};
            walls.extra[0].push_back({float(2 * x), eaves, -9, float(_seed)});
            walls.extra[1].push_back({style, windows, 0, 0});
        }
    }
}

void RoofBuilder::add_edges(StaticBatch& trim) const
{
    const double x = _roof.span / 2, z = _roof.length / 2, top = _roof.height, in = x - ROOF_OVERHANG;
    Surface boards;
    // Corners in order; which way round is found by where the quad is seen from.
    auto quad = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 seen_from, Color color) {
        if (dot(face_normal(a, b, c), _frame.turned(seen_from)) > 0)
            boards.add_quad(a, b, c, d, color);
        else
            boards.add_quad(d, c, b, a, color);
    };
    const Vector3 below{0, -1, 0};
    for (int side : {-1, 1}) {
        const Vector3 outside{float(side), 0, 0};
        quad(_at(side * x, -0.04, -z), _at(side * (in - 0.02), -0.04, -z), _at(side * (in - 0.02), -0.04, z),
            _at(side * x, -0.04, z), below, SOFFIT);
        const double gutter = x + 0.11;
        quad(_at(side * gutter, -0.10, -z), _at(side * gutter, 0.02, -z), _at(side * gutter, 0.02, z),
            _at(side * gutter, -0.10, z), outside, GUTTER);
        quad(_at(side * (x - 0.02), -0.10, -z), _at(side * gutter, -0.10, -z), _at(side * gutter, -0.10, z),
            _at(side * (x - 0.02), -0.10, z), below, GUTTER);
        if (_roof.shape != FacadeStyle::GABLE)
            continue;
        for (int end : {-1, 1}) { // white boards along the gables, and the overhang from below
            const Vector3 ahead{0, 0, float(end)};
            const double deep = 0.19, back = z - ROOF_OVERHANG;
            quad(_at(side * x, 0.03, end * z), _at(0, top + 0.03, end * z), _at(0, top - deep, end * z),
                _at(side * x, -deep, end * z), ahead, VERGE);
            quad(_at(side * x, -0.07, end * z), _at(0, top - 0.07, end * z), _at(0, top - 0.07, end * back),
                _at(side * x, -0.07, end * back), below, SOFFIT);
        }
    }
    trim.add(boards, {}, {.shadow = Visual::NONE, .to = 220, .fade = 15});
}

void RoofBuilder::add_chimneys(StaticBatch& details, int count) const
{
    const double room = _roof.length / std::max(count, 1);
    for (int i = 0; i < count; ++i) {
        double z = -_roof.length / 2 + room * (i + 0.3 + 0.4 * chance(_seed, i)),
               x = (chance(_seed, i + 20) < 0.5 ? -1 : 1) * 0.55;
        double roof = _roof.height * (1 - std::abs(x) / (_roof.span / 2)), high = 1.5;
        Transform middle = _frame * Transform::at({float(x), float(roof + high / 2 - 0.5), float(z)});
        details.add_box({0.62f, float(high), 0.62f}, middle,
            {.tint = CHIMNEY.darkened(0.25 * chance(_seed, i + 40)), .shadow = Visual::NONE, .to = 260, .fade = 20});
        details.add_box({0.74f, 0.08f, 0.74f}, middle * Transform::at({0, float(high / 2 + 0.04), 0}),
            {.tint = ZINC, .shadow = Visual::NONE, .to = 160, .fade = 20});
    }
}

void RoofBuilder::add_dormers(StaticBatch& details, Color wall) const
{
    const double half = _roof.span / 2;
    if (_roof.shape != FacadeStyle::GABLE || _roof.length < 8.5 || _roof.height < 2.9)
        return;
    const int count = std::min(int(_roof.length / 5.2), 4);
    for (int side : {-1, 1}) {
        if (chance(_seed, 60 + side) > 0.34)
            continue;
        for (int i = 0; i < count; ++i) {
            const double z = (i + 0.5) * _roof.length / count - _roof.length / 2;
            const double front = half * 0.66,
                         foot = _roof.height * (1 - front / half); // where the roof passes its front
            const float wide = 1.5f, tall = 1.2f, deep = 2.6f;
            Transform face = _frame
                * Transform::of(
                    {float(side * front), float(foot), float(z)}, {0, float(side > 0 ? PI / 2 : -PI / 2), 0});
            face = face * Transform::of({}, {0, float(PI), 0}); // it looks along -z
            StaticBatch::Look look{.tint = wall.darkened(0.12), .to = 190, .fade = 20},
                frame{.tint = VERGE, .shadow = Visual::NONE, .to = 120, .fade = 20};
            details.add_box({wide, tall, deep}, face * Transform::at({0, tall / 2, deep / 2}), look);
            details.add_box(
                {wide * 0.72f, tall * 0.74f, 0.06f}, face * Transform::at({0, tall * 0.52f, -0.01f}), frame);
            details.add_box({wide * 0.60f, tall * 0.62f, 0.08f}, face * Transform::at({0, tall * 0.52f, -0.02f}),
                {.tint = WINDOW_GLASS, .shadow = Visual::NONE, .to = 190, .fade = 20});
            details.add_box({wide + 0.34f, 0.09f, deep + 0.3f},
                face * Transform::of({0, tall + 0.10f, deep / 2 - 0.1f}, {0.09f, 0, 0}),
                {.tint = _roof.color.darkened(0.2), .to = 190, .fade = 20});
        }
    }
}
