#pragma once

#include "base/value.h"
#include "game/maps/town/field_seasons.h"
#include "game/maps/town/squares_around.h"
#include "math/polygon.h"
#include "models/mesh.h"
#include "render/mesh_instance.h"
#include "scene/node3d.h"

#include <array>
#include <map>

struct Material;

// Corn, flowers, tall grass and ferns of the open land, as the season lets them stand. They stop nobody. Round the
// camera stand plants; further away, and between them, a sheet at half their height hides the earth.
class FieldPlants : public Node3D {
public:
    // Of an area: what grows, the bearing of its rows, x, z, x, z, ... `land` is what the ground's picture covers.
    FieldPlants(const Array& areas, const Rect& land);
    ~FieldPlants() override;

private:
    struct Area {
        FieldKind kind;
        Vector2 row; // along its rows
        Outline outline;
    };
    static constexpr double SQUARE = 12; // metres
    static constexpr int FURROWS = static_cast<int>(FieldCard::COUNT), MESHES = FURROWS + 1;
    using Found = std::map<int, std::vector<InstancedMesh::Instance>>; // by mesh

    void frame(double seconds) override;
    void _check();
    bool _ends(const Area& area, Vector2 beyond) const;
    void _cover(const Area& area, Surface& sheet) const;
    void _cover_all();
    void _plant(Square square);
    void _plant_crop(const Area& area, Vector2 at, int row, Found& found) const;
    void _plant_meadow(Vector2 at, Found& found) const;
    void _plant_wood(Vector2 at, Found& found) const;
    Node3D& _grow(Found& found);
    const FieldSeason& _now(FieldKind kind) const { return *_seasons[static_cast<std::size_t>(kind)]; }
    bool _is_ploughed(FieldKind kind) const { return kind == FieldKind::PLOUGHED && _now(kind).dense <= 0; }

    std::vector<Area> _areas;
    ThingsBySquare<int> _by_place{32};
    SquaresAround _squares{SQUARE, SQUARE};
    std::array<const FieldSeason*, static_cast<std::size_t>(FieldKind::COUNT)> _seasons{};
    Shared<Material> _leaves, _grass, _earth, _sheet;
    Shared<Mesh> _meshes[MESHES];
    Handle<Node3D> _covers;
    double _check_left = 0;
    float _reach = 0;
};
