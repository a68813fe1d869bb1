#pragma once

class GameWorld;

// What this program does now that its world stands: serve, log in, or show the menu. The command line counts for the
// first world only; later ones follow what the last one has left in journey(node).
void start_session(GameWorld& world);
