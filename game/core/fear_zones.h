#pragma once

#include "game/core/map_area.h"

#include <vector>

// Where street enemies don't dare to go: gardens, squares and fences that the map marks so. Kept by the tree.
class FearZones {
public:
    void load(const std::vector<Record>& map_objects);
    const MapArea* reached(Vector3 point) const; // the first one in reach

private:
    std::vector<MapArea> _zones; // in the order of the map's objects
};
