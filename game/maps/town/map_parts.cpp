#include "game/maps/town/map_parts.h"

#include "base/digest.h"
#include "game/core/layers.h"
#include "game/maps/town/map_materials.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

#include <map>
#include <string>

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

namespace {

// Half of the time that the town takes. Who comes home from another map finds it as it was, nearly always.
struct KeptShapes {
    struct Kept {
        std::uint64_t digest = 0;
        Shape shape;
    };
    std::map<std::string, Kept> by_body;
};

void add_body(Node& map, const char* name, const Triangles& triangles, int layer, Shape::Kind kind = Shape::CLOSED)
{
    if (triangles.faces.empty())
        return;
    if (!map.has_display()) { // servers never leave
        map.add<StaticBody>(Shape(triangles, kind), layer, name);
        return;
    }
    const std::uint64_t digest = digest_of(triangles.faces.data(), triangles.faces.size() * sizeof(int),
        digest_of(triangles.corners.data(), triangles.corners.size() * sizeof(Vector3)));
    KeptShapes::Kept& kept = map.tree().keep<KeptShapes>().by_body[map.name() + "/" + name];
    if (kept.digest != digest)
        kept = {digest, Shape(triangles, kind)};
    map.add<StaticBody>(kept.shape, layer, name);
}

} // namespace

void MapParts::place()
{
    add_body(map, "Solid", solid, WORLD);
    add_body(map, "WalkOnly", walk, WALK_ONLY);
    add_body(map, "Belag", paving, WORLD, Shape::OPEN);
    seen.place_in(map);
    details.place_in(map, "Einzelheiten");
    copies.place_in(map);
    ridges.place_in(map);
    solid = walk = paving = {};
}
