#include "game/looks/clothing/robe_shape.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static float step(double from, double to, float value) { return float(smooth_step(from, to, value)); }

Pulls Pulls::strongest(std::vector<Wish> wishes)
{
    std::sort(wishes.begin(), wishes.end(), [](const Wish& a, const Wish& b) { return a.share > b.share; });
    wishes.resize(4);
    Pulls pulls;
    float sum = 0;
    for (const Wish& wish : wishes)
        sum += wish.share;
    for (int i = 0; i < 4; ++i) {
        pulls.binds[i] = wishes[i].bind;
        pulls.shares[i] = wishes[i].share / sum;
    }
    return pulls;
}

std::uint32_t SewnShape::add(Vector3 place, Vector3 normal, Color color, const Pulls& pulls)
{
    surface.places.push_back(place);
    surface.normals.push_back(normal);
    surface.colors.push_back(color);
    surface.joints.insert(surface.joints.end(), pulls.binds.begin(), pulls.binds.end());
    surface.weights.insert(surface.weights.end(), pulls.shares.begin(), pulls.shares.end());
    return static_cast<std::uint32_t>(surface.places.size() - 1);
}

void SewnShape::quad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d)
{
    const std::vector<Vector3>& p = surface.places;
    const Vector3 outwards = surface.normals[a] + surface.normals[c];
    if (dot(face_normal(p[a], p[b], p[c]) + face_normal(p[a], p[c], p[d]), outwards) < 0)
        std::swap(b, d);
    surface.indices.insert(surface.indices.end(), {a, b, c, a, c, d});
}

void SewnShape::tube(
    const std::vector<Vector3>& way, float radius, Color color, bool is_closed, const PullsAt& pulls, float flat)
{
    constexpr int SIDES = 10;
    const std::size_t count = way.size();
    std::vector<std::uint32_t> corners;
    Vector3 side_before;
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t next = i + 1 < count ? i + 1 : is_closed ? 0 : i;
        const std::size_t last = i > 0 ? i - 1 : is_closed ? count - 1 : 0;
        const Vector3 along = normalized(way[next] - way[last]);
        Vector3 side = std::fabs(along.y) < 0.95f ? normalized(cross(along, UP)) : Vector3{1, 0, 0};
        if (dot(side, side_before) < 0)
            side = -side;
        side_before = side;
        const Vector3 up = normalized(cross(side, along));
        for (int k = 0; k < SIDES; ++k) {
            const float angle = float(TAU * k / SIDES);
            const Vector3 out = side * std::cos(angle), high = up * std::sin(angle);
            const Vector3 place = way[i] + (out * flat + high) * radius;
            corners.push_back(add(place, normalized(out + high * flat), color, pulls(place)));
        }
    }
    for (std::size_t i = 0; i < (is_closed ? count : count - 1); ++i)
        for (std::size_t k = 0; k < SIDES; ++k) {
            const std::size_t a = i * SIDES, b = (i + 1) % count * SIDES, beside = (k + 1) % SIDES;
            quad(corners[a + k], corners[a + beside], corners[b + beside], corners[b + k]);
        }
}

void SewnShape::ribbon(
    const std::vector<Vector3>& left, const std::vector<Vector3>& right, Color color, const PullsAt& pulls)
{
    std::uint32_t before[2] = {};
    for (std::size_t i = 0; i < left.size(); ++i) {
        const Vector3 along = left[std::min(i + 1, left.size() - 1)] - left[i > 0 ? i - 1 : 0];
        Vector3 normal = normalized(cross(along, right[i] - left[i]));
        normal = normal.z < 0 ? -normal : normal;
        const std::uint32_t a = add(left[i], normal, color, pulls(left[i]));
        const std::uint32_t b = add(right[i], normal, color, pulls(right[i]));
        if (i > 0)
            quad(before[0], before[1], b, a);
        before[0] = a;
        before[1] = b;
    }
}

void SewnShape::box(Vector3 middle, Vector3 size, Color color, const Pulls& pulls)
{
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-0.5f, 0.5f}) {
            Vector3 normal, u, v;
            normal[axis] = side * 2;
            u[(axis + 1) % 3] = size[(axis + 1) % 3] / 2;
            v[(axis + 2) % 3] = size[(axis + 2) % 3] / 2;
            const Vector3 face = middle + normal * (size[axis] / 2);
            const std::uint32_t first = add(face - u - v, normal, color, pulls);
            for (Vector3 corner : {face + u - v, face + u + v, face - u + v})
                add(corner, normal, color, pulls);
            quad(first, first + 1, first + 2, first + 3);
        }
}

SkirtShape::SkirtShape(
    const BodyMesh& body, float top, float bottom, float hem_radius, float room, bool sits, bool strides)
    : top(top)
    , bottom(bottom)
    , _body(body)
    , _center_z(body.rig[body.rig.find("pelvis")].at_rest.place.z + 0.02f)
    , _sits(sits)
    , _strides(strides)
{
    constexpr float REACH = 0.035f, NARROWEST = 0.2f, SHRINKS = 0.989f; // from row to row
    std::array<float, BINS> before{};
    for (int row = 0; row <= ROWS; ++row) {
        const float share = float(row) / ROWS, height = top + (bottom - top) * share;
        std::array<float, BINS> measured{}, radii;
        for (std::size_t i = 0; i < body.surface.places.size(); ++i) {
            const Vector3 p = body.surface.places[i];
            const BodyPart part = body.parts[i];
            if (std::fabs(p.y - height) > REACH || part == BodyPart::UPPER_ARM || part == BodyPart::LOWER_ARM
                || part == BodyPart::HAND || part == BodyPart::FINGERS)
                continue;
            const double turn = std::atan2(p.x, p.z - _center_z) / TAU;
            float& radius = measured[int((turn - std::floor(turn)) * BINS) % BINS];
            radius = std::max(radius, std::hypot(p.x, p.z - _center_z));
        }
        const float flare = NARROWEST + (hem_radius - NARROWEST) * std::pow(share, 0.9f);
        for (int k = 0; k < BINS; ++k) {
            const float widest = std::max({measured[(k + BINS - 1) % BINS], measured[k], measured[(k + 1) % BINS]});
            radii[k] = std::max({widest + room, flare * step(0, 0.25, share), SHRINKS * before[k]});
        }
        for (int pass = 0; pass < 2; ++pass) {
            const std::array<float, BINS> rough = radii;
            for (int k = 0; k < BINS; ++k)
                radii[k] = (rough[(k + BINS - 1) % BINS] + 2 * rough[k] + rough[(k + 1) % BINS]) / 4;
        }
        _rows.push_back(radii);
        before = radii;
    }
}

float SkirtShape::radius(float angle, float share) const
{
    const double turn = angle / TAU, bin = (turn - std::floor(turn)) * BINS - 0.5;
    const double row = clamp(share, 0.f, 1.f) * ROWS;
    const int k = int(std::floor(bin)), r = std::min(int(row), ROWS - 1);
    auto at = [&](int i) { return mix(_rows[i][(k + BINS) % BINS], _rows[i][(k + 1) % BINS], bin - k); };
    return float(mix(at(r), at(r + 1), row - r));
}

Vector3 SkirtShape::point(float angle, float share, float out) const
{
    const float away = radius(angle, share) + out;
    return {std::sin(angle) * away, top + (bottom - top) * share, _center_z + std::cos(angle) * away};
}

float SkirtShape::edge(float half_gap, float share) const
{
    float angle = 0;
    for (int pass = 0; pass < 4; ++pass)
        angle = std::asin(clamp(half_gap / radius(angle, share), 0.f, 0.95f));
    return angle;
}

// The top follows the hips, the front the legs, the rest swings behind.
Pulls SkirtShape::pulls(Vector3 p) const
{
    const float share = clamp(share_of(p.y), 0.f, 1.f), z = p.z - _center_z;
    const float front = 0.5f + 0.5f * z / std::max(std::hypot(p.x, z), 0.001f);
    const float swing = step(0.1, 0.5, share), below = step(0.6, 1, share) * (_strides ? front : 1);
    const float behind = _strides ? 0.8f : 0.5f;
    const float leg
        = _sits ? step(0.35, 0.75, front) : mix(behind, 1, front) * step(0, 0.22, share) * (1 - 0.2f * below);
    const float blend = 0.12f + 0.26f * below, left = step(-blend, blend, p.x);
    const float knee = _body.rig[_body.rig.find("calf_l")].at_rest.place.y;
    const float lower = 1 - step(knee - 0.1, knee + 0.1, p.y);
    return Pulls::strongest(
        {{_body.bind("pelvis"), (1 - leg) * (1 - swing)}, {_body.bind("fest_rock"), (1 - leg) * swing},
            {_body.bind("thigh_l"), leg * left * (1 - lower)}, {_body.bind("thigh_r"), leg * (1 - left) * (1 - lower)},
            {_body.bind("calf_l"), leg * left * lower}, {_body.bind("calf_r"), leg * (1 - left) * lower}});
}

Surface SkirtShape::cloth(const Function<float(float)>& half_gap, const std::vector<Band>& bands, int every) const
{
    const std::uint32_t across = COLUMNS / every;
    SewnShape shape;
    auto add_row = [&](float share, Color color, bool is_first) {
        const float from = edge(half_gap(top + (bottom - top) * share), share);
        for (int column = 0; column <= COLUMNS; column += every) {
            const float angle = from + float(TAU - 2 * from) * float(column) / COLUMNS;
            const Vector3 place = point(angle, share);
            const std::uint32_t corner
                = shape.add(place, normalized(Vector3{std::sin(angle), 0.1f, std::cos(angle)}), color, pulls(place));
            shape.surface.texture_places.push_back({angle / float(TAU), share});
            if (!is_first && column > 0)
                shape.quad(corner - across - 2, corner - across - 1, corner, corner - 1);
        }
    };
    int row = 0;
    float begin = 0;
    for (const Band& band : bands) {
        add_row(begin, band.color, true);
        for (row += every; float(row) < band.to * ROWS; row += every)
            add_row(float(row) / ROWS, band.color, false);
        add_row(band.to, band.color, false);
        row -= every;
        begin = band.to;
    }
    return std::move(shape.surface);
}

Surface SkirtShape::apron(float half_width, int from_row, int to_row, Color color, int every) const
{
    constexpr int ACROSS = 8;
    constexpr float WIDEST = 0.75f; // round a narrow waist: its corners lie on the lap of whoever sits
    const float over = every > 1 ? 0.026f : 0.021f;
    const std::uint32_t across = ACROSS / every;
    SewnShape shape;
    for (int row = from_row; row <= to_row; row = row / every * every + every) {
        const float share = float(row) / ROWS, side = std::min(edge(half_width, share), WIDEST);
        for (int column = 0; column <= ACROSS; column += every) {
            const float angle = side * (2 * float(column) / ACROSS - 1);
            const Vector3 place = point(angle, share, over);
            const std::uint32_t corner
                = shape.add(place, normalized(Vector3{std::sin(angle), 0.1f, std::cos(angle)}), color, pulls(place));
            if (row > from_row && column > 0)
                shape.quad(corner - across - 2, corner - across - 1, corner, corner - 1);
        }
    }
    return std::move(shape.surface);
}
