#pragma once

#include "game/maps/town/map_parts.h"

// Furnished concrete rooms and neon tubes, from the bunker's map objects.
extern const std::initializer_list<PropKind> BUNKER_PROPS;
