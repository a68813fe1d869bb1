#pragma once

#include "game/play/items/loot_point.h"
#include "scene/node.h"

// Puts loot back some time after it was taken. The world says where it lies.
class LootManager : public Node {
public:
    using Spawn = Function<Node*(const LootPoint&)>; // nothing when there is no free place now

    LootManager() : Node("Loot") {}

    // Server
    void setup(std::vector<LootPoint> points, Spawn spawn);
    void update(double seconds); // only while somebody plays, so that nothing comes back for nobody
    void collected(const std::string& point);

private:
    struct Place {
        LootPoint point;
        Handle<Node> pickup{};
        double wait = 0;
    };
    std::vector<Place> _places;
    Spawn _spawn;
};
