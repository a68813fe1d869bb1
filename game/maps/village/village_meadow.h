#pragma once

#include "game/maps/town/grass_plants.h"
#include "game/maps/town/squares_around.h"
#include "game/maps/village/village_land.h"
#include "render/mesh_instance.h"
#include "scene/task.h"

// What grows on the village's meadows and lies along its paths, square by square. It touches nothing but itself, so
// that any thread may ask.
struct MeadowPlan {
    static constexpr int CELL = 16; // metres

    explicit MeadowPlan(const VillageLand& land) : land(land) {}
    void keep_free(const Record& object); // of the village's plan or of the map; most need no room

    using Plants = std::vector<InstancedMesh::Instance>[GrassPlants::COUNT];
    struct Grown {
        Plants plants;
    };
    Grown grow(int x, int z) const; // the same each time

    VillageLand land;
    double density = 1;

private:
    struct Circle {
        Vector2 centre;
        double radius;
    };
    std::vector<Circle> _taken;
    std::vector<Rect> _yards; // where people train at close quarters
};

// Lets it grow round the camera, in worker threads. Machines with a display only.
class VillageMeadow : public Node3D {
public:
    explicit VillageMeadow(MeadowPlan plan);

    void build_all(); // every square at once and for good: for pictures from above
    struct Size {
        int squares = 0;
        std::size_t plants = 0;
    };
    Size size() const; // of what stands now

private:
    void ready() override;
    void frame(double seconds) override;
    void _follow_quality();
    Task<> _grow(Square square);
    void _place(Square place, MeadowPlan::Grown grown);

    Shared<const MeadowPlan> _plan;
    SquaresAround _squares{MeadowPlan::CELL, 0, SquaresAround::TO_MIDDLE}; // its slack follows the reach
    double _reach = 1, _until_check = 0;
    int _growing = 0;
    bool _is_whole = false;
};
