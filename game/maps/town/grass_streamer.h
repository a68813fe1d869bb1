#pragma once

#include "game/maps/town/grass_plants.h"
#include "game/maps/town/squares_around.h"
#include "render/mesh_instance.h"

#include <array>

class GrassMask;

// Blades, tufts and flowers round the camera, for those who switched them on. They only show: every machine with a
// display grows its own, a little in each frame.
class GrassStreamer : public Node3D {
public:
    GrassStreamer();
    ~GrassStreamer() override;

private:
    static constexpr int CELL = 16; // metres
    enum Layer { TUFTS, LAWN, GROUND, LAYERS };
    struct Metres {
        std::array<bool, CELL * CELL> is_free{}; // not inside of or right beside a building
        int rows = 0;                            // that are known
    };

    void frame(double seconds) override;
    void _check();
    bool _begin();    // false: nothing is missing
    bool _grow_row(); // true when the square is done
    void _lay_ground(int x, int z);
    void _lay_boulder(const Metres& metres);
    double _rise(Vector2 place) const; // of the ground there
    void _sow(Vector2 metre, int count, Layer layer);
    void _plant(GrassPlants::Plant which, Vector2 place, double size, double squash = 1, double lift = -0.01);
    const Metres& _free_metres(); // up to the row that grows

    Owned<GrassMask> _mask;
    static constexpr double SLACK = 1.5 * CELL;
    SquaresAround _squares[LAYERS]{{CELL, SLACK}, {CELL, SLACK}, {CELL, SLACK}};
    std::map<Square, Metres> _free;
    double _check_left = 0;

    // The square that grows now
    bool _is_growing = false;
    Layer _layer = GROUND;
    Square _square;
    int _row = 0;
    std::vector<InstancedMesh::Instance> _plants[GrassPlants::COUNT];
    Surface _ground, _ground_edge;
};
