#pragma once

#include "math/squares.h"
#include "scene/node.h"

#include <map>
#include <optional>

// What stands on the squares of the ground round somebody who moves. A square is wanted as soon as it is in reach, the
// nearest first, and goes when it is further off by `slack`.
class SquaresAround {
public:
    enum Measure { TO_EDGE, TO_MIDDLE }; // how far away a square is
    SquaresAround(double side, double slack, Measure measure = TO_EDGE) : slack(slack), _side(side), _measure(measure)
    {
    }

    double slack;

    void look(const std::vector<Vector2>& eyes, double reach);
    void clear(); // all of them go

    double nearest_wanted() const; // how far away it is; infinite when nothing is missing
    std::optional<Square> next();  // which is then no longer wanted, as long as it may take until it is set
    void set(Square square, Node& node) { _nodes[square] = node; }

private:
    const double _side;
    const Measure _measure;
    std::map<Square, Handle<Node>> _nodes;          // empty: on its way
    std::vector<std::pair<double, Square>> _wanted; // with their distance, the nearest last
};
