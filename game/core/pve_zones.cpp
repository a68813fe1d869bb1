#include "game/core/pve_zones.h"

#include "base/value.h"
#include "scene/tree.h"

#include <algorithm>

PveZone::PveZone(const Record& object)
    : area(object)
    , name(object.text("name"))
    , is_safe(object.flag("sicher"))
    , is_strict(object.flag("streng"))
    , pvp_seconds(std::max(object.number("pvp_sekunden", 300), 1.0))
{
}

void PveZones::load(const std::vector<Record>& map_objects)
{
    _zones.clear();
    _cqb_zones.clear();
    for (const Record& object : map_objects) {
        if (object.text("type") != MapArea::TYPE)
            continue;
        if (object.flag("cqb"))
            _cqb_zones.emplace_back(object);
        if (object.flag("pve") || object.flag("sicher"))
            _zones.emplace_back(object);
    }
}

const PveZone* PveZones::zone_at(Vector3 point) const
{
    if (cqb_at(point))
        return nullptr;
    auto found = std::find_if(_zones.begin(), _zones.end(), [&](const PveZone& z) { return z.area.contains(point); });
    return found == _zones.end() ? nullptr : &*found;
}

const MapArea* PveZones::cqb_at(Vector3 point) const
{
    auto found
        = std::find_if(_cqb_zones.begin(), _cqb_zones.end(), [&](const MapArea& a) { return a.contains(point); });
    return found == _cqb_zones.end() ? nullptr : &*found;
}

bool PveZones::safe_at(Vector3 point) const
{
    const PveZone* zone = zone_at(point);
    return zone && zone->is_safe;
}

PveZones& pve_zones(const Node& node) { return node.tree().keep<PveZones>(); }
