#include "game/core/map_exits.h"

#include "game/core/game_world.h"

#include <algorithm>

namespace {

struct MapExitsNode : Node {
    MapExitsNode() : Node("MapExits") {}
    MapExits places;
};

} // namespace

MapExits& map_exits(GameWorld& world)
{
    auto* node = world.child<MapExitsNode>("MapExits");
    return (node ? *node : world.add<MapExitsNode>()).places;
}

bool MapExits::is_exit(Vector3 point) const
{
    return std::any_of(exits.begin(), exits.end(), [point](const auto& is_at) { return is_at(point); });
}

const MapExits::Tunnel* MapExits::tunnel_at(Vector3 point) const
{
    for (const Tunnel& tunnel : tunnels)
        if (tunnel.contains(point))
            return &tunnel;
    return nullptr;
}
