#include "game/core/map_exits.h"

#include <algorithm>

bool MapExits::is_exit(Vector3 point) const
{
    return std::any_of(places.begin(), places.end(), [point](const auto& is_at) { return is_at(point); });
}

const MapExits::Tunnel* MapExits::tunnel_at(Vector3 point) const
{
    for (const Tunnel& tunnel : tunnels)
        if (tunnel.contains(point))
            return &tunnel;
    return nullptr;
}

Vector3 MapExits::begin_for(Vector3 point) const
{
    const Tunnel* tunnel = tunnel_at(point);
    if (!tunnel || !is_exit(point))
        return point;
    while (is_exit(point))
        point = tunnel->behind(point);
    return tunnel->behind(point); // well before it
}
