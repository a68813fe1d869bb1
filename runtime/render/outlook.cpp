#include "render/outlook.h"

#include "scene/tree.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace {

constexpr int DIRECTIONS = 4096, RINGS = 28;
constexpr float NEAREST = 4; // metres; the last ring ends at 512
constexpr float NOTHING = -1e9f;
constexpr float FINEST = 0.0004f; // pixel: a telescope sees through gaps that are narrower than a direction

// Goes from 0 to 4 once round, without an arc tangent.
float turn_to(float x, float z)
{
    const float share = x / (std::fabs(x) + std::fabs(z));
    return z < 0 ? 3 + share : 1 - share;
}

int column_of(float direction) { return static_cast<int>(std::floor(direction * (DIRECTIONS / 4))); }

struct Ray {
    float x, z, length;
};

const std::array<Ray, DIRECTIONS>& rays()
{
    static const std::array<Ray, DIRECTIONS> ALL = [] {
        std::array<Ray, DIRECTIONS> all;
        for (int i = 0; i < DIRECTIONS; ++i) {
            const float direction = (static_cast<float>(i) + 0.5f) * 4 / DIRECTIONS;
            const float x = direction < 2 ? 1 - direction : direction - 3;
            const float z = (direction < 2 ? 1 : -1) * (1 - std::fabs(x));
            all[std::size_t(i)] = {x, z, std::hypot(x, z)};
        }
        return all;
    }();
    return ALL;
}

// Each is a fifth wider than the one before: four for each power of two.
int ring_of(float distance)
{
    return (std::bit_cast<std::int32_t>(std::max(distance, NEAREST)) - std::bit_cast<std::int32_t>(NEAREST)) >> 21;
}

float area_between(Vector3 a, Vector3 b) { return a.x * b.z - a.z * b.x; }

} // namespace

HidingWalls::HidingWalls(std::vector<Wall> walls) : Node("Sichtschutz"), _walls(std::move(walls))
{
    join(HIDING_WALLS);
    for (const Wall& wall : _walls)
        for (Vector3 end : {wall.from, wall.to}) {
            _box.add(end);
            _box.add(end + UP * wall.height);
        }
}

void Outlook::gather(Tree& tree, Vector3 eye, const Frustum& sight, float pixel)
{
    _eye = eye;
    _sight = sight;
    _pixel = pixel;
    _foot = NOTHING;
    _rises.assign(std::size_t(DIRECTIONS) * RINGS, NOTHING);
    for (const HidingWalls& part : tree.root().all(HIDING_WALLS))
        if (pixel > FINEST && part.box().low.y < eye.y && sight.sees(part.box()))
            for (const HidingWalls::Wall& wall : part.walls())
                _add(wall);
    for (std::size_t i = DIRECTIONS; i < _rises.size(); ++i) // what hides from near hides from afar
        _rises[i] = std::max(_rises[i], _rises[i - DIRECTIONS]);
}

void Outlook::_add(const HidingWalls::Wall& wall)
{
    const Vector3 from = wall.from - _eye, to = wall.to - _eye, along = to - from;
    const float area = area_between(from, to), top = from.y + wall.height;
    if (area >= 0) // from behind
        return;
    _foot = std::max(_foot, wall.from.y);
    // A direction is hidden when its middle is, so there is no gap between two walls that share a corner.
    const int first = column_of(turn_to(to.x, to.z) + 2.f / DIRECTIONS);
    int end = column_of(turn_to(from.x, from.z) + 2.f / DIRECTIONS);
    if (end < first)
        end += DIRECTIONS;
    for (int i = first; i < end; ++i) {
        const std::size_t column = std::size_t(i) % DIRECTIONS;
        const Ray& ray = rays()[column];
        const float distance = area / (ray.x * along.z - ray.z * along.x) * ray.length;
        const int ring = ring_of(distance);
        if (ring >= RINGS)
            continue;
        float& rise = _rises[std::size_t(ring) * DIRECTIONS + column];
        rise = std::max(rise, top / distance);
    }
}

bool Outlook::shows(const Box3& box) const
{
    const Vector3 low = box.low - _eye, high = box.high - _eye;
    const float near = std::hypot(std::max({low.x, -high.x, 0.f}), std::max({low.z, -high.z, 0.f}));
    if (near <= NEAREST)
        return true;
    const float far = std::hypot(std::max(-low.x, high.x), std::max(-low.z, high.z));
    const float top = high.y / (high.y > 0 ? near : far), bottom = low.y / (low.y > 0 ? far : near);
    if (top - bottom < _pixel * 0.5f)
        return false;
    const int ring = std::min(ring_of(near), RINGS) - 1; // the last one whose walls are all nearer
    if (ring < 0 || box.low.y < _foot - 1)
        return true;
    const float middle = turn_to(low.x + high.x, low.z + high.z);
    float left = 0, right = 0;
    for (float x : {low.x, high.x})
        for (float z : {low.z, high.z}) {
            float aside = turn_to(x, z) - middle;
            aside -= aside > 2 ? 4.f : aside < -2 ? -4.f : 0.f;
            left = std::min(left, aside);
            right = std::max(right, aside);
        }
    const float* rises = &_rises[std::size_t(ring) * DIRECTIONS];
    const int last = column_of(middle + right) + 1;
    for (int i = column_of(middle + left) - 1; i <= last; ++i)
        if (rises[std::size_t(i + DIRECTIONS) % DIRECTIONS] < top)
            return true;
    return false;
}

bool Outlook::shows_shadow(const Box3& box, Vector3 to_sun) const
{
    if (_foot == NOTHING || to_sun.y <= 0) // who knows how deep it falls
        return true;
    Box3 shadow = box;
    const float fall = std::max(box.high.y - _foot, 0.f) / to_sun.y;
    shadow.add(box.low - to_sun * fall);
    shadow.add(box.high - to_sun * fall);
    shadow.low.y = std::max(shadow.low.y, std::min(box.low.y, _foot));
    return _sight.sees(shadow.grown(1 + 0.15f * shadow.distance(_eye))) && shows(shadow.grown(0.5f));
}
