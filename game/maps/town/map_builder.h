#pragma once

#include "game/maps/town/map_parts.h"
#include "scene/node3d.h"

// All that stands on a map by its objects' list, built at once when it enters the world: the same on every machine,
// a server leaves out what is only for the eye.
class MapBuilder : public Node3D {
public:
    MapBuilder() : Node3D("MapBuilder") {}

    std::vector<BrushArea> brush; // where people rustle
    std::vector<SandArea> sand_areas;

    enum Collision { PASSABLE, TRUNK, BUSHES, ROOF, BLOCK }; // a roof stands on thin posts
    static Collision collision_of(const Record& model);
    static Transform model_place(const Record& model, const Box3& box, float lift); // stands on the middle of its box

private:
    void enter_world() override;
    void _build(const Record& object, MapParts& parts);
    void _model(const Record& object, MapParts& parts);
    void _tree(const Record& object, MapParts& parts);
    void _park_shrub(const Record& object, MapParts& parts);
    void _hills();

    std::vector<std::string> _unknown; // types that were warned of
};
