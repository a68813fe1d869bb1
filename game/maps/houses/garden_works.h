#pragma once

#include "game/maps/town/map_parts.h"

// What the green house's garden is built with: each piece is of a stuff, and under a roof no snow lies on it.
class GardenWorks {
public:
    explicit GardenWorks(Node& garden);

    enum Stuff {
        RED_TILES,
        LIGHT_TILES,
        GRANITE_SLABS,
        DARK_SLABS,
        PALE_SLABS,
        ROOF_TILES,
        GRAVEL,
        SOIL,
        FIREWOOD,
        FACADE,
        GLASS,
        GLASS_DOOR,
        MILK_GLASS,
        FROSTED,
        WATER,
        UMBRELLA,
        METAL,
        STEEL,
        GRANITE,
        GREY_WOOD,
        LACQUER,
        DARK,
        MAT,
        CHAIR_FRAME,
        CHAIR_FABRIC,
        PINK,
        FROG,
        TERRACOTTA,
        HOSE,
        BRICK,
        DARK_WOOD,
        SHED_ROOF,
        POOL_WALL,
        POOL_RIM,
        LEAF,
        BIN_LID,
        ROSE,
        STUFFS
    };
    enum Body { THIN_AIR, SOLID };

    void add_box(Vector3 size, const Transform& middle, Stuff stuff, Body body = THIN_AIR);
    void add(const Surface& surface, const Transform& place, Stuff stuff);
    void add_slope(Vector3 from, Vector3 to, float width, float thickness, Stuff stuff, Body body = THIN_AIR);
    void add_ramp(Vector3 from, Vector3 to, float width); // unseen
    void add_pipe(Vector3 from, Vector3 to, float radius, Stuff stuff);
    void add_round(Vector3 foot, float height, float bottom, float top, Stuff stuff, int around = 16);
    void add_plant(const char* file, Vector3 foot, Vector3 scale, Color tint = WHITE);
    void add_pot(Vector3 foot, float radius, float height, Vector2 plant); // its radius and height
    void add_chair(Vector3 foot, float turn);
    StaticBatch::Look look(Stuff stuff);
    void place();

    MapParts parts;
    bool has_roof = false; // what is added next

private:
    Shared<Material> _material(Stuff stuff) const;
    StaticBatch _roofed; // no snow lies there
    StaticBatch::Look _looks[STUFFS];
    Shared<Material> _house_plant;
};
