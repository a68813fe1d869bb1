#pragma once

#include "math/vector3.h"

class PlayerCharacter;

struct Shot {
    PlayerCharacter& shooter;
    Vector3 point; // where it hit
    Vector3 from;  // where it was fired
    bool is_pistol = false;
    bool is_shock = false; // a beam; animals don't mind it
};

// What reacts to being shot: an enemy, a drone, a mine, a range target. A body hands the shot to itself or to the
// nearest target above it. Everything else just stops pellets.
class ShotTarget {
public:
    virtual void take_shot(const Shot& shot) = 0;    // server
    virtual void take_beam(int, PlayerCharacter&) {} // server: a slower's or pusher's; things don't mind it

protected:
    ~ShotTarget() = default;
};

inline constexpr int SHOT_DAMAGE = 20;         // to enemies and people of the world
inline constexpr int PLAYER_HIT_DAMAGE = 1000; // one pellet is enough
