#pragma once

#include "math/vector2.h"

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

// The ground in squares of one size, counted from the origin: x and z.
using Square = std::pair<int, int>;
Square square_at(Vector2 point, double side);
std::vector<Square> squares_in(const Rect& area, double side); // all that it touches
std::vector<Square> squares_round(Vector2 point, double reach, double side);
double distance_to(Square square, Vector2 point, double side); // 0 within it

// Things by the squares in which they lie, so that who asks for a place looks at few of them.
template<class T>
class ThingsBySquare {
public:
    explicit ThingsBySquare(double side) : _side(side) {}

    void add(Vector2 place, T thing) { _things[_key(square_at(place, _side))].push_back(thing); }
    void add(const Rect& area, T thing)
    {
        for (Square square : squares_in(area, _side))
            _things[_key(square)].push_back(thing);
    }
    const std::vector<T>& at(Vector2 point) const { return _in(square_at(point, _side)); }
    std::vector<T> near(Vector2 point, double reach) const // and some that lie further away
    {
        std::vector<T> found;
        for (Square square : squares_round(point, reach, _side))
            found.insert(found.end(), _in(square).begin(), _in(square).end());
        return found;
    }
    bool empty() const { return _things.empty(); }
    void clear() { _things.clear(); }

private:
    static std::uint64_t _key(Square s)
    {
        return std::uint64_t(std::uint32_t(s.first)) << 32 | std::uint32_t(s.second);
    }
    const std::vector<T>& _in(Square square) const
    {
        static const std::vector<T> NOTHING;
        const auto found = _things.find(_key(square));
        return found == _things.end() ? NOTHING : found->second;
    }

    double _side;
    std::unordered_map<std::uint64_t, std::vector<T>> _things;
};
