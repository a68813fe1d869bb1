#pragma once

#include "scene/handle.h"
#include "scene/node.h"

#include <vector>

class GameWorld;
class PlayerCharacter;

// Server: bots stand in for people who are missing, so that one player alone finds a fight, and mates. They go when
// others come, and when nobody is left.
class Garrison : public Node {
public:
    explicit Garrison(GameWorld& world) : Node("Besatzung"), _world(world) {}

    static constexpr int FACTION_SIZE = 3;

private:
    void step(double seconds) override;
    void _serve(int team, int people, double level);

    GameWorld& _world;
    std::vector<Handle<PlayerCharacter>> _bots;
    double _wait = 0;
};
