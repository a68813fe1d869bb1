#include "game/core/fear_zones.h"

#include "game/core/map_object.h"

constexpr double MARGIN = 1.5; // metres

void FearZones::load(const std::vector<Record>& map_objects)
{
    _zones.clear();
    for (const Record& object : map_objects) {
        if (!object.flag("angst"))
            continue;
        const std::string type = object.text("type");
        const bool is_area = type == MapArea::TYPE;
        const bool is_fence = type == "metal_fence" || type == "picket_fence";
        const Outline outline = polygon_points(object);
        if (outline.size() >= 3 && is_polygon(object) && (is_area || type == "surface_area"))
            _zones.push_back(MapArea::of_outline(outline));
        else if (is_area)
            _zones.emplace_back(object);
        else if (is_fence && object.has("x2"))
            _zones.push_back(MapArea::of_outline({point_of(object), end_of(object)}));
    }
}

const MapArea* FearZones::reached(Vector3 point) const
{
    for (const MapArea& zone : _zones)
        if (zone.grown(MARGIN).contains(point) || (zone.is_outline() && zone.distance_to({point.x, point.z}) <= MARGIN))
            return &zone;
    return nullptr;
}
