#pragma once

#include "base/color.h"
#include "game/core/map_area.h"

#include <string>

class Node;

inline constexpr Color CLOSE_QUARTERS{1.0, 0.22, 0.15}; // of their zones, on maps and on the ground

// Where players of different teams can't hurt each other, until they start it themselves.
struct PveZone {
    explicit PveZone(const Record& object);
    MapArea area;
    std::string name;
    bool is_safe;       // enemies leave people alone, too
    bool is_strict;     // who hurts others from here stays protected
    double pvp_seconds; // how long it isn't otherwise
};

// All of a map, in the order of its objects; kept by the tree.
class PveZones {
public:
    void load(const std::vector<Record>& map_objects);

    const PveZone* zone_at(Vector3 point) const; // none inside a close-quarters area
    const MapArea* cqb_at(Vector3 point) const;
    bool safe_at(Vector3 point) const;
    const std::vector<PveZone>& zones() const { return _zones; }
    const std::vector<MapArea>& cqb_zones() const { return _cqb_zones; }

private:
    std::vector<PveZone> _zones;
    std::vector<MapArea> _cqb_zones;
};

PveZones& pve_zones(const Node& node);
