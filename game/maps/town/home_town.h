#pragma once

class GameWorld;

// Builds Wendelmoor below a world: its buildings, its ground and all that stands about. The same on every machine;
// a server leaves out what is only for the eye. False when the town is missing from the content.
bool build_home_town(GameWorld& world);
