#pragma once

#include "game/maps/town/plant_rule.h"
#include "game/maps/town/squares_around.h"
#include "scene/node3d.h"

// Grows the town's plants around its players: what one sees near the own player, trunks that block near every player,
// on the server too.
class VegetationStreamer : public Node3D {
public:
    VegetationStreamer();
    ~VegetationStreamer() override;

private:
    void frame(double seconds) override;

    void _check();
    const std::vector<Plant>& _plants_of(Square square);
    void _draw(Square square);
    void _add_trunks(Square square);

    Owned<PlantRule> _rule;
    std::map<Square, std::vector<Plant>> _plants; // once grown they are kept as long as the program runs on this map
    SquaresAround _seen{PlantRule::CELL, 100}, _trunks{PlantRule::CELL, 50};
    double _check_left = 0;
};
