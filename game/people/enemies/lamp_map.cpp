#include "game/people/enemies/lamp_map.h"

#include "game/core/environment/street_lamps.h"
#include "scene/tree.h"

#include <algorithm>

bool LampMap::is_lit(const Node& anywhere, Vector3 place)
{
    const double now = anywhere.tree().seconds();
    if (const int count = anywhere.count(STREET_LAMPS); count != _count || now >= _renewed + 60) {
        _count = count;
        _renewed = now;
        _lamps.clear();
        for (const StreetLampLight& lamp : anywhere.all(STREET_LAMPS)) {
            const Vector3 at = lamp.world_position();
            _lamps.add(Vector2{at.x, at.z}, at);
        }
    }
    const std::vector<Vector3> near = _lamps.near({place.x, place.z}, RADIUS);
    return std::any_of(near.begin(), near.end(), [&](Vector3 lamp) { return lamp.flat_distance(place) <= RADIUS; });
}
