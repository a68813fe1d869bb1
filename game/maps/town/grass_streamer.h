#pragma once

#include "game/maps/town/grass_plants.h"
#include "render/mesh_instance.h"

#include <array>
#include <map>

class GrassMask;

// Blades, tufts and flowers round the camera, for those who switched them on. They only show: every machine with a
// display grows its own, a little in each frame.
class GrassStreamer : public Node3D {
public:
    GrassStreamer();
    ~GrassStreamer() override;

private:
    static constexpr int CELL = 16; // metres
    enum Layer { TUFTS, LAWN, GROUND };
    struct Key {
        int x, z;
        Layer layer;
        auto operator<=>(const Key&) const = default;
    };
    using Metres = std::array<bool, CELL * CELL>; // not inside of or right beside a building

    void frame(double seconds) override;
    void _check();
    void _begin(Key key);
    bool _grow_row(); // true when the square is done
    void _lay_ground(int x, int z);
    void _sow(Vector2 metre, int count, Layer layer);
    void _plant(GrassPlants::Plant which, Vector2 place, double size, double squash = 1, double lift = -0.01);
    const Metres& _free_metres(int x, int z);

    Owned<GrassMask> _mask;
    std::map<Key, Handle<Node3D>> _squares;
    std::map<std::pair<int, int>, Metres> _free;
    std::vector<Key> _pending; // nearest last
    double _check_left = 0;

    // The square that grows now
    bool _is_growing = false;
    Key _key{};
    int _row = 0;
    std::vector<InstancedMesh::Instance> _plants[GrassPlants::COUNT];
    Surface _ground, _ground_edge;
};
