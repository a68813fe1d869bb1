#pragma once

#include "game/maps/town/plant_rule.h"
#include "math/squares.h"
#include "scene/node3d.h"

#include <map>

class StaticBody;

// Grows the town's plants around its players: what one sees near the own player, trunks that block near every player,
// on the server too.
class VegetationStreamer : public Node3D {
public:
    VegetationStreamer();
    ~VegetationStreamer() override;

private:
    void frame(double seconds) override;

    using Cell = Square;
    struct Grown {
        bool is_grown = false;
        std::vector<Plant> plants; // kept as long as the program runs on this map
        Handle<Node3D> seen;
        Handle<StaticBody> trunks;
    };

    void _check();
    Grown& _grow(Cell cell);
    void _draw(Cell cell);
    void _add_trunks(Cell cell);

    Owned<PlantRule> _rule;
    std::map<Cell, Grown> _cells;
    std::vector<Cell> _to_draw, _to_block; // nearest last
    double _check_left = 0;
};
