#pragma once

#include "game/maps/town/map_parts.h"

#include <string>

// Things of 1862. The village's own plan and the map's objects place the same ones.
struct VillageThings {
    // People bump into every board of it, but not into roofs.
    static void model(const std::string& file, const Transform& place, bool is_solid, MapParts& parts);
    static void fire(const Record& object, const Transform& place, MapParts& parts); // on the ground
    static void torch(const Record& object, const Transform& place, MapParts& parts);
};

extern const std::initializer_list<PropKind> VILLAGE_PROPS;
