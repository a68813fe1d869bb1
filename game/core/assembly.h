#pragma once

#include "base/owned.h"

class GameWorld;
class Node;
class PlayerCharacter;
class Record;
class Tree;

// What makes a world of an empty root. The world asks; the answers know every map and every manager, so they are
// written in app/start/, each a table with one row a thing.

bool build_map(GameWorld& world); // what stands there on every machine. False when its content is missing: maps.cpp
void add_world_parts(GameWorld& world);         // the map's managers, in a fixed order: world_parts.cpp
Owned<Node> build_entity(const Record& record); // equal on every machine; its key "t" names the kind: spawn_kinds.cpp

// At the start of each scene: window and picture as this program's player wants them, and with a display the line with
// the frame rate and the keys for both. In client_display.cpp.
void prepare_display(Tree& tree);

// What this program's own player sees and opens, with a display: player_windows.cpp
void add_player_windows(PlayerCharacter& player);

// What this program does now that its world stands: serve, log in, or show the menu. The command line counts for the
// first world only; later ones follow what the last one has left in journey(node). In start_session.cpp.
void start_session(GameWorld& world);
