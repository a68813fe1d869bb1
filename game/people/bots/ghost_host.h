#pragma once

#include "scene/node.h"

#include <array>

class GhostManager;
class PlayerCharacter;

// Brings bots while few people play, and sends them away as people come.
class GhostHost : public Node {
public:
    GhostHost() : Node("GhostHost") {}

    // How many bots each faction gets, so that `fighters` play in all and no faction is left alone. None for nobody.
    static std::array<int, 4> places(const std::array<int, 4>& people, int fighters);

private:
    void ready() override;
    void _look_after();
    void _invite(GhostManager& ghosts, int team);
    bool _send_away(GhostManager& ghosts, const std::vector<PlayerCharacter*>& team);

    int _fighters = 0; // --ghosts
    std::vector<Handle<PlayerCharacter>> _guests;
};
