#pragma once

#include "base/value.h"
#include "game/maps/town/squares_around.h"
#include "math/polygon.h"
#include "models/mesh.h"
#include "scene/node3d.h"

struct Material;

// Corn, tall grass and ferns of the open land. They stand round the camera only and stop nobody.
class FieldPlants : public Node3D {
public:
    // Of an area: what grows, the bearing of its rows, x, z, x, z, ... `land` is what the ground's picture covers.
    static constexpr const char* NAME = "Feldpflanzen";
    FieldPlants(const Array& areas, const Rect& land);
    ~FieldPlants() override;

    bool holds(Vector2 place) const;

private:
    enum Mix {
        MEADOW,
        CORN,
        MAIZE,
        BEET,
        RAPE,
        FURROWS,
        FERNS,
        BRAMBLES,
        LEAVES,
        STUBBLE,
        MAIZE_STUBBLE,
        YOUNG_BEET,
        YOUNG_RAPE,
        POPPIES,
        COUNT
    };
    static constexpr int WINTER = STUBBLE - CORN; // from a crop to what stands in its field then
    struct Area {
        Mix mix;
        Vector2 row; // along its rows
        Outline outline;
    };
    static constexpr double SQUARE = 12; // metres

    void frame(double seconds) override;
    void _check();
    void _plant(Square square);
    static Mix _kind_named(const std::string& name);

    std::vector<Area> _areas;
    ThingsBySquare<int> _by_place{32};
    SquaresAround _squares{SQUARE, SQUARE};
    Shared<Material> _leaves, _grass, _earth;
    Shared<Mesh> _meshes[COUNT];
    double _check_left = 0;
    float _reach = 0;
    bool _is_bare = false;
};
