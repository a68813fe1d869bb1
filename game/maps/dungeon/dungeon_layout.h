#pragma once

#include "base/function.h"
#include "game/maps/dungeon/dungeon_zones.h"
#include "math/box3.h"

class DungeonPath;
class Random;

// A wall to hide behind. Its length runs across the corridor.
struct DungeonCoverPoint {
    Vector3 pos; // its middle, on the floor
    float yaw;
    double arc;
    float height, length;
};

struct DungeonProp {
    const char* model;
    Vector3 place;
    float yaw;
    Box3 box; // of the model, for what it blocks
};

// What stands in the corridor: all of it follows from one number, so only that number travels. Draws come in a fixed
// order, whatever becomes of them.
class DungeonLayout {
public:
    using BoxOf = Function<const Box3*(const char* model)>; // nothing for a missing one, which is then left out
    DungeonLayout(const DungeonPath& path, int seed, const BoxOf& box_of);

    std::vector<ArcSpan> galleries; // raised walkways along a wall
    std::vector<DungeonCoverPoint> cover_points;
    std::vector<DungeonProp> props;
    std::vector<double> vehicle_arcs; // -1: found no place

    bool in_gallery(double arc) const;
    static bool in_cover_zone(double arc, double margin);
    static const std::vector<ArcSpan>& cover_zones();
    static int generator_seed(int layout_seed); // 0 stands for the fixed layout

    static constexpr double GALLERY_LENGTH = 52;
    static constexpr float GALLERY_HEIGHT = 2.6f, GALLERY_WIDTH = 3.5f, GALLERY_RAMP = 12;
    static constexpr float COVER_THICKNESS = 0.5f;

private:
    void _choose_galleries(Random& random);
    void _place_covers(const DungeonPath& path, Random& random, bool has_extras);
    void _place_vehicles(const DungeonPath& path, const BoxOf& box_of);
    void _place_props(const DungeonPath& path, Random& random, const BoxOf& box_of);
    bool _is_free_stretch(const DungeonPath& path, double arc) const;
    bool _is_near_vehicle(double arc, double distance) const;
};
