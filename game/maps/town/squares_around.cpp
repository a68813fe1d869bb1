#include "game/maps/town/squares_around.h"

#include <algorithm>
#include <functional>
#include <limits>

void SquaresAround::look(const std::vector<Vector2>& eyes, double reach)
{
    const auto distance = [&](Square square) {
        double least = std::numeric_limits<double>::infinity();
        const Vector2 middle{(square.first + 0.5) * _side, (square.second + 0.5) * _side};
        for (const Vector2 eye : eyes)
            least = std::min(least, _measure == TO_MIDDLE ? (middle - eye).length() : distance_to(square, eye, _side));
        return least;
    };
    std::erase_if(_nodes, [&](auto& entry) {
        const bool goes = entry.second && distance(entry.first) > reach + slack;
        if (goes)
            entry.second->remove();
        return goes;
    });
    _wanted.clear();
    for (const Vector2 eye : eyes)
        for (const Square& square : squares_round(eye, reach, _side))
            if (const double away = distance(square); away <= reach && !_nodes.contains(square))
                _wanted.push_back({away, square});
    std::sort(_wanted.begin(), _wanted.end(), std::greater{});
    _wanted.erase(std::unique(_wanted.begin(), _wanted.end()), _wanted.end());
}

void SquaresAround::clear()
{
    for (auto& [square, node] : _nodes)
        if (node)
            node->remove();
    _nodes.clear();
    _wanted.clear();
}

double SquaresAround::nearest_wanted() const
{
    return _wanted.empty() ? std::numeric_limits<double>::infinity() : _wanted.back().first;
}

std::optional<Square> SquaresAround::next()
{
    if (_wanted.empty())
        return {};
    const Square square = _wanted.back().second;
    _wanted.pop_back();
    _nodes[square];
    return square;
}
