#pragma once

#include "game/core/game_world.h"

// A map with all that belongs to it, where nobody plays yet.
struct OnlyTheMap : GameWorld {
    bool starts_session() const override { return false; }
};
