#pragma once

#include "game/maps/houses/house_daylight.h"
#include "game/maps/houses/house_materials.h"
#include "game/maps/houses/house_plan.h"
#include "game/maps/houses/house_shell.h"
#include "render/mesh_instance.h"

#include <map>

// What a house is put together from: boxes and the like, given on its plan. Every machine collects what is solid; only
// those with a display what is seen.
class HousePieces {
public:
    HousePieces(Node3D& house, const HousePlan& plan, HouseMaterials::Lamps lamps);

    enum Body { THIN_AIR, SOLID };
    void add_box(Range e, Range n, Range height, std::string_view material, Body body = THIN_AIR);
    void add_box(Range e, Range n, Range height, const StaticBatch::Look& look);
    void add_floor(Range e, Range n, double level, std::string_view material); // a covering, for the eye
    void add_solid(Range e, Range n, Range height);                            // unseen
    // Upright over a convex outline.
    void add_prism(const std::vector<Vector2>& outline, double bottom, double top, std::string_view material,
        Body body = THIN_AIR);

    // The rest takes the house's own axes and metres.
    void add_turned_box(Vector3 middle, Vector3 ahead, Vector3 size, std::string_view material, Body body = THIN_AIR,
        float rounding = 0);                                            // z runs ahead
    void add_turned_solid(Vector3 middle, Vector3 ahead, Vector3 size); // unseen
    void add_cylinder(
        Vector3 middle, Vector3 axis, double radius, double length, std::string_view material, Body body = THIN_AIR);
    void add_model(const std::string& file, const Transform& place, Body body = THIN_AIR); // below "objects/"
    void add_ramp(Vector3 from, Vector3 to, double width);                                 // its upper face; unseen
    void add(const Box3& box, const StaticBatch::Look& look);
    // What holes opened looks like their finish; the rest is seen from the street.
    void add_shell(
        const HouseShell& shell, const std::vector<StaticBatch::Look>& finishes, const StaticBatch::Look& outside);
    // The daylight at its corners goes into their colours.
    void add(Surface surface, const Transform& place, StaticBatch::Look look);
    // Under the open sky.
    void add_outside(const Surface& surface, const Transform& place, const StaticBatch::Look& look);
    void add_outside_box(Range e, Range n, Range height, const StaticBatch::Look& look, Body body = THIN_AIR);

    Node3D& house; // for what isn't merged
    const HousePlan plan;
    const bool is_seen;
    float inside_to = HouseMaterials::INSIDE_TO; // shops behind glass are seen from further away
    // From there on windows are dark panes, before what fades away behind them would be seen as a pattern of dots.
    float panes_from() const { return inside_to - HouseMaterials::INSIDE_FADE; }
    StaticBatch::Look of_room(StaticBatch::Look look) const; // for walls and doors: seen until panes hide them
    float daylight_on(Vector3 leaf, Vector3 ahead) const;    // of a door between two rooms
    HouseMaterials materials;
    HouseDaylight daylight;
    StaticBatch seen;
    Triangles solid;

    void place(); // below the house, when everything is there

private:
    struct Copies {
        Shared<Mesh> mesh;
        std::vector<InstancedMesh::Instance> places;
    };
    std::map<const Mesh*, Copies> _copies; // of models
    struct Placed {
        Vector3 size, middle;
    };
    Placed _box(Range e, Range n, Range height) const;
};
