#pragma once

#include "math/squares.h"
#include "math/vector3.h"

class Node;

// Where a town is lit by night, for those who look for somebody there.
class LampMap {
public:
    bool is_lit(const Node& anywhere, Vector3 place);

    static constexpr float RADIUS = 14;

private:
    ThingsBySquare<Vector3> _lamps{RADIUS};
    int _count = 0;
    double _renewed = 0;
};
