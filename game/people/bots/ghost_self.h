#pragma once

#include "base/random.h"

class GhostManager;
class PlayerCharacter;

// What all parts of a bot's mind share.
struct GhostSelf {
    PlayerCharacter& player;
    GhostManager& ghosts;
    Random random{};
    double now = 0; // seconds of its own, which pass slowly while it is slowed

    double draw(double from, double below) { return random.real(from, below); }
};
