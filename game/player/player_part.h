#pragma once

#include "scene/node.h"

class PlayerCharacter;

// One concern of a player. The player calls its parts in a stated order; none of them steps by itself.
class PlayerPart : public Node {
protected:
    PlayerPart(PlayerCharacter& player, const char* name) : Node(name), player(player) {}
    PlayerCharacter& player;
};
