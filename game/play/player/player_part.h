#pragma once

#include "scene/node.h"

class PlayerCharacter;

// One concern of a player. What counts for the game runs when the player calls it, in a fixed order.
class PlayerPart : public Node {
protected:
    PlayerPart(PlayerCharacter& player, const char* name) : Node(name), player(player) {}
    PlayerCharacter& player;
};
