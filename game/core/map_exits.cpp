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
