#pragma once

#include "game/maps/town/map_parts.h"
#include "scene/node3d.h"

class GameWorld;
class GardenWorks;

// All that stands round the green house: covered doors, front yard, firewood, the winter garden and a terrace to sit
// on. Nothing of it changes but a door.
class GreenGarden : public Node3D {
public:
    static constexpr const char *MESH_NAME = "GruenesHaus", *HOUSE = "TemplateHouse_GruenesHaus";

    static GreenGarden* add_to(GameWorld& world); // nothing, and a warning, without the house

    GreenGarden() : Node3D("Outside") {}

    static Vector3 at(double e, double n, double y = 0); // of its plan, in the house's own axes

    std::vector<BrushArea> brush; // where people rustle

private:
    void enter_world() override;
    bool _is_taken(Vector3 point, double margin) const;

    void _build_entrances(GardenWorks& works);
    void _build_front_yard(GardenWorks& works);
    void _build_winter_garden(GardenWorks& works);
    void _build_terrace(GardenWorks& works);
    void _add_shrub(GardenWorks& works, Vector2 place, float radius, bool is_golden = false);
    void _add_colored(const char* file, Vector3 foot, Vector3 scale, Color leaves);
};
