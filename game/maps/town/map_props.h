#pragma once

#include "game/maps/town/map_parts.h"

// Hedges, fences, paving, lamps, benches: everything small that a map's objects describe.
class MapProps {
public:
    static bool build(const Record& object, MapParts& parts); // false: nobody knows its type

    // How far the foot of an object lies above GROUND_Y: storeys of the bunker, hills, the land of 1862.
    static float lift_of(const Node& map, const Record& object);

    static void add_lamplight(Node& map, Vector3 place, double energy, float range); // burns by night
};

// Rows of the table, by theme.
extern const std::initializer_list<PropKind> LINE_PROPS, GROUND_PROPS, STREET_FURNITURE;
