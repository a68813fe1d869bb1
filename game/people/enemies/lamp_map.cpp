#include "game/people/enemies/lamp_map.h"

#include "game/core/environment/street_lamps.h"

#include <algorithm>
#include <cmath>

constexpr float CELL = 16; // not less than the radius: neighbours are enough

LampMap::Cell LampMap::_cell(Vector3 place)
{
    return {static_cast<int>(std::floor(place.x / CELL)), static_cast<int>(std::floor(place.z / CELL))};
}

bool LampMap::is_lit(const Node& anywhere, Vector3 place)
{
    if (const int count = anywhere.count(STREET_LAMPS); count != _count) {
        _count = count;
        _lamps.clear();
        for (const StreetLampLight& lamp : anywhere.all(STREET_LAMPS))
            _lamps[_cell(lamp.world_position())].push_back(lamp.world_position());
    }
    const auto [x, z] = _cell(place);
    for (int i = 0; i < 9; ++i)
        if (const auto near = _lamps.find({x + i % 3 - 1, z + i / 3 - 1}); near != _lamps.end())
            for (Vector3 lamp : near->second)
                if (lamp.flat_distance(place) <= RADIUS)
                    return true;
    return false;
}
