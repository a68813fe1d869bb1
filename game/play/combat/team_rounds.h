#pragma once

#include "scene/node.h"

// Server: when rounds are played, how one begins for everybody, and that a faction without anybody standing comes back
// together where nobody may ask for it.
class TeamRounds : public Node {
public:
    TeamRounds() : Node("Rounds") {}

private:
    void ready() override;
    void step(double seconds) override;
    void _begin();
    void _restart();
};
