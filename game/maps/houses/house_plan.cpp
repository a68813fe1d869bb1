#include "game/maps/houses/house_plan.h"

#include "base/value.h"

#include <cmath>

Range Range::of(const Value& pair) { return of(pair, {0, 0}); }

Range Range::of(const Value& pair, Range otherwise)
{
    const Array numbers = pair.array();
    return numbers.size() < 2 ? otherwise : Range{numbers[0].number(), numbers[1].number()};
}

HousePlan::HousePlan(Vector2 size, float depth, float width, bool is_mirrored)
    : _size(size)
    , _inside{width - 2 * WALL, depth - 2 * WALL}
    , _is_mirrored(is_mirrored)
{
    if (_size.x <= 0 || _size.y <= 0)
        _size = _inside;
}

Vector3 HousePlan::point(double e, double n, double y) const
{
    const double along = e * _inside.x / _size.x, deep = n * _inside.y / _size.y;
    return {float(_inside.y / 2 - deep), float(y), float(_inside.x / 2 - (_is_mirrored ? _inside.x - along : along))};
}

bool HousePlan::is_inside(Vector3 point) const
{
    constexpr double FACE = WALL - 0.05; // what lies in the outer face is seen from the street
    return std::abs(point.x) < _inside.y / 2 + FACE && std::abs(point.z) < _inside.x / 2 + FACE;
}

Vector3 HousePlan::direction(double e, double n) const
{
    return normalized(Vector3{float(-n), 0, float(_is_mirrored ? e : -e)});
}
