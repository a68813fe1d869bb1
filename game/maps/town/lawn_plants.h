#pragma once

#include "base/value.h"
#include "game/maps/town/field_seasons.h"
#include "game/maps/town/squares_around.h"
#include "models/mesh.h"
#include "render/mesh_instance.h"
#include "scene/node3d.h"

#include <map>

struct Material;

// What flowers in lawns: daisies or crocuses near by, herbs where no mower comes, along fences, walls and trunks, and
// islands of tall ones. They stop nobody, and grow round the camera. Blades are the GrassStreamer's.
class LawnPlants : public Node3D {
public:
    // Of the town's file: "lawns", runs of square metres without and with grass; "islands" in them: x, z and the tens
    // of degrees to which each runs, or -1 for a small round one.
    LawnPlants(const Record& town, const std::vector<Record>& objects, const Rect& land);
    ~LawnPlants() override;

private:
    struct Island {
        Vector2 place;
        int turn; // tens of degrees; -1: round
    };
    struct Edge { // a line, or a trunk with equal ends
        Vector2 from, to;
        float half;
    };
    enum Shape { ROUND, LONG, CARPET, TUFT };
    using Kind = std::pair<Shape, FieldCard>;
    using Found = std::map<Kind, std::vector<InstancedMesh::Instance>>;
    static constexpr double WIDE = 32, NEAR = 16; // metres

    void frame(double seconds) override;
    void _check();
    void _read_lawns(const std::string& runs);
    void _read_edges(const Record& town, const std::vector<Record>& objects);
    bool _is_lawn(Vector2 place) const;
    const Shared<Mesh>& _mesh(Kind kind);
    void _plant_islands(Square square);
    void _plant_low(Square square);
    void _plant_edge(const Edge& edge, const Rect& ground, Found& found) const;
    void _add(Found& found, Kind kind, Vector2 place, double turn, float width, float height) const;
    Node3D& _grow(Found& found, float reach);

    Rect _land;
    int _width = 0; // metres
    std::vector<bool> _lawns;
    std::map<Square, std::vector<Island>> _islands;
    ThingsBySquare<Edge> _edges{NEAR};
    SquaresAround _island_squares{WIDE, WIDE}, _low_squares{NEAR, NEAR};
    std::map<Kind, Shared<Mesh>> _meshes;
    Shared<Material> _leaves, _grass, _low_leaves;
    const IslandSeason* _season = nullptr;
    double _check_left = 0;
    float _reach = 0, _low_reach = 0;
};
