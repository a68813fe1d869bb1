#pragma once

class GameWorld;

// Builds the current map below the world: what stands there on every machine. False when its content is missing.
bool build_map(GameWorld& world);
