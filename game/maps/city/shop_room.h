#pragma once

#include "base/value.h"
#include "game/maps/city/passage.h"
#include "game/maps/houses/house_plan.h"
#include "math/polygon.h"

#include <vector>

// The plan of a shop behind glass, from its map object "shopfront". Its glass front stands back behind the facade of a
// building; further glass walls take the place of the building's own.
struct ShopRoom {
    explicit ShopRoom(const Record& shopfront);

    Vector2 centre, out, along; // on the facade; towards the street; to the right of who looks there
    double recess, height;
    bool has_music;
    Range front; // along the facade
    std::vector<Range> doors, panes;
    std::vector<Vector2> glass; // corners of the further glass walls
    Outline outline;            // empty without such walls

    static constexpr double FLOOR = 0.12, SLAB = 0.3;
    double top() const { return height + SLAB; }
    Vector2 at(double ahead, double side) const { return centre + out * ahead + along * side; }
    Vector2 outward(std::size_t glass_wall) const;
    std::vector<Passage> openings() const; // the front's, then one for each glass wall
};

// Of the shops with music of their own.
std::vector<Outline> music_rooms(const std::vector<Record>& map_objects);
