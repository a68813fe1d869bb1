#pragma once

#include "math/vector3.h"

#include <map>
#include <vector>

class Node;

// Where a town is lit by night, for those who look for somebody there.
class LampMap {
public:
    bool is_lit(const Node& anywhere, Vector3 place);

    static constexpr float RADIUS = 14;

private:
    using Cell = std::pair<int, int>;
    static Cell _cell(Vector3 place);

    std::map<Cell, std::vector<Vector3>> _lamps;
    int _count = 0;
};
