#pragma once

class GameWorld;

// Reads the files of the map's people, says what is wrong with them, and puts the people into the world. On the server.
void place_npcs(GameWorld& world);
