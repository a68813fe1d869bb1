#pragma once

#include "math/vector3.h"
#include "scene/signal.h"

class Foe;
class PlayerCharacter;

// What happens to players on the server, for those who only listen: the extension script, quests, the chat.
struct PlayerEvent {
    const char* name; // "shot", "hit", "down", "revive", "respawn", "enemy", "grenade", "cheat" ...
    PlayerCharacter& player;
    PlayerCharacter* other = nullptr; // who did it, or was revived by whom
    Vector3 place{};
    std::string text{};
    double number = 0;
    const Foe* foe = nullptr; // instead of other
};

// Kept by the tree.
struct PlayerEvents {
    Signal<const PlayerEvent&> happened;
};

void tell(const PlayerEvent& event);
