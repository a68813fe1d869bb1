#include "math/squares.h"

#include "math/scalar.h"

#include <cmath>

Square square_at(Vector2 point, double side)
{
    return {static_cast<int>(std::floor(point.x / side)), static_cast<int>(std::floor(point.y / side))};
}

std::vector<Square> squares_in(const Rect& area, double side)
{
    const Square first = square_at(area.position(), side), last = square_at({area.right(), area.bottom()}, side);
    std::vector<Square> found;
    for (int x = first.first; x <= last.first; ++x)
        for (int z = first.second; z <= last.second; ++z)
            found.push_back({x, z});
    return found;
}

std::vector<Square> squares_round(Vector2 point, double reach, double side)
{
    return squares_in({point.x - reach, point.y - reach, 2 * reach, 2 * reach}, side);
}

double distance_to(Square square, Vector2 point, double side)
{
    const Vector2 nearest{clamp(point.x, square.first * side, (square.first + 1) * side),
        clamp(point.y, square.second * side, (square.second + 1) * side)};
    return (nearest - point).length();
}
