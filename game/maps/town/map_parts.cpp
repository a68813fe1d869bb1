#include "game/maps/town/map_parts.h"

#include "game/core/layers.h"
#include "game/maps/town/map_materials.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

MapParts::MapParts(Node& map)
    : map(map)
    , is_seen(map.has_display())
    , seen(is_seen)
    , details(is_seen, 20)
    , copies(is_seen)
    , ridges(is_seen)
{
    seen.set_hook(OPEN_AIR);
    details.set_hook(OPEN_AIR);
}

void MapParts::place()
{
    if (!solid.faces.empty())
        map.add<StaticBody>(Shape(solid), WORLD, "Solid");
    if (!walk.faces.empty())
        map.add<StaticBody>(Shape(walk), WALK_ONLY, "WalkOnly");
    if (!paving.faces.empty())
        map.add<StaticBody>(Shape(paving, Shape::OPEN), WORLD, "Belag");
    seen.place_in(map);
    details.place_in(map, "Einzelheiten");
    copies.place_in(map);
    ridges.place_in(map);
    solid = walk = paving = {};
}
