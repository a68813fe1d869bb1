#pragma once

#include "base/shared.h"
#include "game/maps/bunker/bunker_plan.h"
#include "gui/image.h"

class Tree;

// The bunker from above, a picture for each storey, for minimap and world map.
class BunkerMap {
public:
    enum Extent { WHOLE, ROOM_ALONE }; // with the hall in its middle, or without
    explicit BunkerMap(const std::vector<Record>& objects, Extent extent = WHOLE);

    void show(Tree& tree, float height); // the storey of somebody who stands there

private:
    void _paint(const std::vector<Record>& objects, int stock, Extent extent);

    Rect _area;
    double _scale; // pixels a metre
    Shared<Image> _storeys[3];
};
