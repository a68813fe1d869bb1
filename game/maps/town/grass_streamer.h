#pragma once

#include "game/maps/town/grass_plants.h"
#include "game/maps/town/squares_around.h"
#include "render/mesh_instance.h"

#include <array>

class GrassMask;
class Sward;

// Blades, tufts and flowers round the camera, for those who switched them on; for all others the tips of the lawn. They
// only show: every machine with a display grows its own, a little in each frame.
class GrassStreamer : public Node3D {
public:
    GrassStreamer();
    ~GrassStreamer() override;

private:
    static constexpr int CELL = 16; // metres
    enum Layer { TUFTS, LAWN, GROUND, SWARD, LAYERS };
    using Metres = std::array<bool, CELL * CELL>; // not inside of or right beside a building

    void ready() override;
    void frame(double seconds) override;
    void _check();
    bool _begin();    // false: nothing is missing
    bool _grow_row(); // true when the square is done
    bool _finish_row();
    void _lay_ground(int x, int z);
    void _sow(Vector2 metre, int count, Layer layer);
    void _plant(GrassPlants::Plant which, Vector2 place, double size, double squash = 1, double lift = -0.01);
    const Metres& _free_metres(Square square);

    Owned<GrassMask> _mask;
    Owned<Sward> _sward;
    static constexpr double SLACK = 1.5 * CELL;
    SquaresAround _squares[LAYERS]{{CELL, SLACK}, {CELL, SLACK}, {CELL, SLACK}, {CELL, SLACK}};
    std::map<Square, Metres> _free;
    double _check_left = 0, _sward_to = 0; // metres

    // The square that grows now
    bool _is_growing = false;
    Layer _layer = GROUND;
    Square _square;
    int _row = 0;
    std::vector<InstancedMesh::Instance> _plants[GrassPlants::COUNT];
    Surface _ground, _ground_edge;
};
