#pragma once

#include "base/random.h"
#include "game/maps/bunker/bunker_plan.h"
#include "scene/node.h"

#include <optional>

class GameWorld;

// Refills the bunker's rooms with as many enemies as they are meant to hold, away from people. Server only.
class BunkerEnemies : public Node {
public:
    BunkerEnemies(GameWorld& world, const std::vector<BunkerRoom>& rooms);

private:
    void ready() override;
    void frame(double seconds) override;
    void _refill();
    std::optional<Vector3> _free_place(const BunkerRoom& room);
    int _count(const BunkerRoom& room) const;

    GameWorld& _world;
    const std::vector<BunkerRoom>& _rooms;
    double _wait = 2;
    Random _random;
};
