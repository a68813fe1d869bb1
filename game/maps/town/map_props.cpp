#include "game/maps/town/map_props.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/map_object.h"
#include "game/core/map_profile.h"
#include "game/maps/bunker/bunker_rooms.h"
#include "game/maps/town/terrain.h"
#include "game/maps/village/village_things.h"
#include "scene/tree.h"

#include <string>
#include <unordered_map>

bool MapProps::build(const Record& object, MapParts& parts)
{
    static const auto KINDS = [] {
        std::unordered_map<std::string, const PropKind*> kinds;
        for (const auto* rows : {&BUNKER_PROPS, &LINE_PROPS, &GROUND_PROPS, &STREET_FURNITURE, &VILLAGE_PROPS})
            for (const PropKind& kind : *rows)
                kinds[kind.type] = &kind;
        return kinds;
    }();
    auto kind = KINDS.find(object.text("type"));
    if (kind == KINDS.end())
        return false;
    kind->second->build(object, parts, lift_of(parts.map, object));
    return true;
}

float MapProps::lift_of(const Node& map, const Record& object)
{
    if (object.has("stock")) // on its own it switches off what follows
        return stock_y(object);
    Vector2 place = point_of(object);
    if (is_line(object)) // a hedge across a slope stays level
        place = (place + Vector2{object.number("x2", place.x), object.number("z2", place.y)}) * 0.5;
    if (map_profile(map).is_zeitreise() && !is_polygon(object))
        return world_of(map).ground.height_at(float(place.x), float(place.y)) - GROUND_Y;
    if (!terrain(map).has_hills() || is_polygon(object))
        return 0;
    for (const char* flat : {"surface", "surface_area", "curb", "paint", "manhole", "bus_mark"})
        if (object.text("type") == flat)
            return 0;
    return float(terrain(map).height_at(place));
}
