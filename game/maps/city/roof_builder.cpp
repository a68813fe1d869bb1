#include "game/maps/city/roof_builder.h"

#include "game/core/map_object.h"
#include "game/maps/city/facade_materials.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"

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

void RoofBuilder::add_gables(Surface& walls, Surface* beams, Color wall, bool is_brick, float style) const
{
    constexpr double SUNK = 0.05, BEFORE = 0.025; // the eaves lie below the upper edge of the walls
    if (_roof.shape != FacadeStyle::GABLE)
        return;
    const double x = _roof.span / 2 - ROOF_OVERHANG, z = _roof.length / 2 - ROOF_OVERHANG;
    const double low = _roof.height * ROOF_OVERHANG / (_roof.span / 2) - 0.02;
    const auto eaves = float(_roof.bottom) - GROUND_Y,
               windows = _roof.height < 2.6 ? 0.0f
        : _roof.span > 10.5                 ? 2.0f
                                            : 1.0f;
    auto add = [&](Surface& to, double end, Color color, float hung, float kind) {
        for (int side : {-1, 1}) {
            const Vector3 corners[] = {_at(side * x, SUNK, side * end), _at(side * x, low, side * end),
                _at(0, _roof.height - 0.02, side * end), _at(-side * x, low, side * end),
                _at(-side * x, SUNK, side * end)};
            const std::size_t first = to.places.size();
            to.add_triangle(corners[4], corners[3], corners[2], color);
            to.add_triangle(corners[4], corners[2], corners[0], color);
            to.add_triangle(corners[0], corners[2], corners[1], color);
            for (std::size_t i = first; i < to.places.size(); ++i) {
                const Vector3 local = _frame.inverse() * to.places[i];
                to.texture_places[i] = {float(x) - float(side) * local.x, eaves + local.y};
                to.extra[0].push_back({float(2 * x), eaves, -9, float(_seed)});
                to.extra[1].push_back({style, windows, hung, kind});
            }
        }
    };
    const double taste = chance(_seed, 150);
    const float hung = taste < 0.45 ? 1 : taste < 0.6 && !beams ? 2 : 0; // with tiles or boards in the roof's colour
    add(walls, z, hung > 0 ? _roof.color : wall, hung, is_brick ? 1 : 0);
    if (beams && hung == 0)
        add(*beams, z + BEFORE, wall, 9, GABLE_BEAMS);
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
        if (chance(_seed, i + 70) < 0.6) // a pot for each stove
            for (float side : {-0.15f, 0.15f})
                details.add(make_cylinder(0.11f, 0.09f, 0.32f, 6),
                    middle * Transform::at({side, float(high / 2 + 0.22), 0}),
                    {.tint = {0.60, 0.33, 0.22}, .shadow = Visual::NONE, .to = 70, .fade = 10});
        if (chance(_seed, i + 90) < 0.35)
            _add_aerial(details, middle * Transform::at({0.38f, 0, 0}));
    }
}

// For the evening news.
void RoofBuilder::_add_aerial(StaticBatch& details, const Transform& foot) const
{
    const StaticBatch::Look look{.tint = {0.55, 0.56, 0.57}, .shadow = Visual::NONE, .to = 40, .fade = 8};
    details.add_box({0.04f, 2.6f, 0.04f}, foot * Transform::at({0, 1.2f, 0}), look);
    details.add_box({0.03f, 0.03f, 1.3f}, foot * Transform::at({0, 2.35f, 0.25f}), look);
    for (int i = 0; i < 6; ++i)
        details.add_box({0.75f - 0.07f * float(i), 0.02f, 0.02f},
            foot * Transform::at({0, 2.37f, -0.35f + 0.23f * float(i)}), look);
}

void RoofBuilder::add_ridge(Surface& tiles) const
{
    constexpr float HALF = 0.17f, HIGH = 0.07f;
    const float slope = float(_roof.height / (_roof.span / 2)), top = float(_roof.height) + HIGH;
    const double end
        = _roof.length / 2 - (_roof.shape == FacadeStyle::HIP ? std::min(_roof.span, _roof.length) / 2 : 0);
    if (end < 0.5)
        return;
    for (int side : {-1, 1})
        add_slope(tiles, _at(side * HALF, top - HALF * slope, side * end), _at(0, top, side * end),
            _at(0, top, -side * end), _at(side * HALF, top - HALF * slope, -side * end), _roof.color.darkened(0.18));
}

// What lies on the tiles: a fence against sliding snow, and windows for the attic or panels.
void RoofBuilder::add_skylights(StaticBatch& details) const
{
    const double half = _roof.span / 2;
    const auto tilt = float(std::atan2(_roof.height, half));
    for (int side : {-1, 1}) {
        auto lying = [&](double across, double along) { // x down the slope, y away from it
            return _frame
                * Transform::of({float(side * across), float(_roof.height * (1 - across / half)), float(along)},
                    {0, 0, -float(side) * tilt});
        };
        details.add_box({0.03f, 0.11f, float(_roof.length - 1.4)}, lying(half - 0.75, 0) * Transform::at({0, 0.08f, 0}),
            {.tint = _roof.color.mixed({0.4, 0.4, 0.4}, 0.6), .shadow = Visual::NONE, .to = 60, .fade = 10});
        if (_has_dormers(side))
            continue;
        const double length = _roof.length - (_roof.shape == FacadeStyle::HIP ? half : 0);
        if (chance(_seed, 130 + side) < 0.16 && half > 3.4) { // the sun's
            constexpr float WIDE = 1.06f, TALL = 1.75f;
            const int panels = int(std::min(length / WIDE - 1.5, 9.0));
            for (int i = 0; i < panels; ++i)
                for (float row : {-0.51f, 0.51f})
                    details.add(make_plate(TALL - 0.04f, WIDE - 0.04f),
                        lying(half * 0.52, (i + 0.5 - panels / 2.0) * WIDE)
                            * Transform::of({row * TALL, 0.08f, 0}, {float(-PI / 2), 0, 0}),
                        {.tint = {0.07, 0.10, 0.19}, .shadow = Visual::NONE, .to = 150, .fade = 15});
            continue;
        }
        const int count = int(chance(_seed, 110 + side) * std::min(length / 3, 4.0));
        for (int i = 0; i < count; ++i) {
            const Transform place = lying(half * 0.5, (i + 0.5) * length / count - length / 2);
            details.add_box({1.25f, 0.12f, 0.86f}, place,
                {.tint = {0.24, 0.25, 0.26}, .shadow = Visual::NONE, .to = 130, .fade = 15});
            details.add_box({1.08f, 0.14f, 0.70f}, place,
                {.tint = {0.36, 0.44, 0.52}, .shadow = Visual::NONE, .to = 130, .fade = 15});
        }
    }
}

bool RoofBuilder::_has_dormers(int side) const
{
    return _roof.shape == FacadeStyle::GABLE && _roof.length >= 8.5 && _roof.height >= 2.9
        && chance(_seed, 60 + side) <= 0.34;
}

void RoofBuilder::add_dormers(StaticBatch& details, const Shared<Material>& opening) const
{
    constexpr float WIDE = 1.5f, TALL = 1.2f, DEEP = 2.6f;
    const double half = _roof.span / 2, front = half * 0.66;
    const int count = std::min(int(_roof.length / 5.2), 4);
    for (int side : {-1, 1}) {
        if (!_has_dormers(side))
            continue;
        for (int i = 0; i < count; ++i) {
            const double z = (i + 0.5) * _roof.length / count - _roof.length / 2,
                         foot = _roof.height * (1 - front / half); // where the roof passes its front
            const Transform face = _frame                          // looks along z
                * Transform::of(
                    {float(side * front), float(foot), float(z)}, {0, float(side > 0 ? PI / 2 : -PI / 2), 0});
            details.add_box({WIDE, TALL, DEEP}, face * Transform::at({0, TALL / 2, -DEEP / 2}),
                {.tint = _roof.color.darkened(0.3), .to = 190, .fade = 20}); // clad like the roof
            details.add(facade_window(opening, {WIDE * 0.74, TALL * 0.78}, _seed, 10 * side + i),
                face * Transform::at({0, TALL * 0.52f, 0.02f}), {.shadow = Visual::NONE, .to = 190, .fade = 20});
            details.add_box({WIDE + 0.34f, 0.09f, DEEP + 0.3f},
                face * Transform::of({0, TALL + 0.10f, 0.1f - DEEP / 2}, {0.09f, 0, 0}),
                {.tint = _roof.color.darkened(0.2), .to = 190, .fade = 20});
        }
    }
}
