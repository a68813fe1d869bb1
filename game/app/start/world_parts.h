#pragma once

class GameWorld;

// Adds the managers of the current map, in their stated order. One row each in world_parts.cpp.
void add_world_parts(GameWorld& world);
