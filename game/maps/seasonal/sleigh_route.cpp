#include "game/maps/seasonal/sleigh_route.h"

#include "base/value.h"

#include <algorithm>
#include <cmath>

SleighRoute::SleighRoute(const Array& numbers)
{
    for (int i = 0; i + 1 < numbers.size(); i += 2)
        _points.push_back({numbers[i].number(), numbers[i + 1].number()});
    for (std::size_t i = 0; i < _points.size(); ++i)
        _length += (_points[(i + 1) % _points.size()] - _points[i]).length();
}

Vector2 SleighRoute::point_at(double metres) const
{
    const double rounds = metres / _length, at = (rounds - std::floor(rounds)) * static_cast<double>(_points.size());
    const auto index = static_cast<std::size_t>(at) % _points.size();
    const Vector2 from = _points[index], to = _points[(index + 1) % _points.size()];
    return from + (to - from) * (at - std::floor(at));
}

Vector2 SleighRoute::direction_at(double metres) const
{
    const Vector2 way = point_at(metres + 1.5) - point_at(metres - 1.5);
    return way.length() < 0.01 ? Vector2{1, 0} : way / way.length();
}

void SleighHold::ask()
{
    constexpr double HOLD = 60, MOST = 300;
    if (left <= 0)
        lasted = 0;
    left = std::min(HOLD, MOST - lasted);
}

bool SleighHold::pass(double seconds)
{
    if (left <= 0)
        return false;
    left -= seconds;
    lasted += seconds;
    return true;
}
