#pragma once

#include "base/value.h"
#include "math/polygon.h"

#include <vector>

// The ground that a shop's glass walls enclose, from its map object "shopfront"; empty without such walls.
Outline shop_room(const Record& shopfront);

// Of the shops with music of their own.
std::vector<Outline> music_rooms(const std::vector<Record>& map_objects);
