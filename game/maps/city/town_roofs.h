#pragma once

#include "base/color.h"
#include "math/polygon.h"

#include <span>

// How a building of the town looks, and which roofs it gets: chosen by its place, its shape and what map objects say.

struct FacadeStyle {
    enum Roof { FLAT, GABLE, HIP };
    const char* name;
    Color base;         // plinth
    double base_height; // above the ground
    double boards;      // spacing of their grooves; 0 is none
    double spacing;     // from window to window
    Vector2 window;     // 0 wide: none
    bool has_bands;     // balconies on each storey
    Roof roof;
    std::initializer_list<Color> walls, roofs; // one of each, by the building's place

    int columns(double length) const; // of windows in a wall
};

std::span<const FacadeStyle> all_facade_styles();
// By its middle in one of the town's quarters, else by its shape.
const FacadeStyle& facade_style(Vector2 middle, const TurnedRect& footprint, double height);

struct BuildingLook {
    const FacadeStyle* style;
    Color wall, roof;
    static BuildingLook of(Vector2 middle, const TurnedRect& footprint, double height);
};

// A building that wants a pitched roof.
struct RoofWish {
    std::vector<Vector2> points;
    TurnedRect footprint;
    Rect bounds;
    double top;
    const FacadeStyle* style;
    Color color;
    FacadeStyle::Roof shape = FacadeStyle::GABLE;
    bool is_crosswise = false; // the ridge runs along the shorter side
    bool may_share = true;     // neighbours in a row get one roof together
    double height = 0;         // 0: by its span
    int building = 0;          // number of the caller's
};

struct TownRoof {
    Vector2 centre, along; // of the ridge
    double length, span;   // with the overhang
    double bottom, height;
    Color color;
    FacadeStyle::Roof shape;
    std::vector<int> buildings; // below it
};

inline constexpr double ROOF_OVERHANG = 0.4;
std::vector<TownRoof> town_roofs(const std::vector<RoofWish>& wishes);
