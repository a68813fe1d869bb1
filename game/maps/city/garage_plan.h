#pragma once

#include "math/polygon.h"

class CityModel;
class GroundHoles;

// The underground garage seen from above: a storey below ten buildings round a courtyard, with three ramps and four
// stairs. Everything here follows from the buildings' outlines, so that all machines place the same pillars and cars.
class GaragePlan {
public:
    static constexpr float FLOOR_Y = -2.8f, CEILING_Y = -0.3f, WALL = 0.3f;
    static constexpr float PILLAR = 0.5f, PILLAR_SPACING = 7.5f, AISLE_HALF = 3.25f;
    static constexpr float SPACE_WIDTH = 2.5f, SPACE_DEPTH = 5;
    static constexpr float STAIR_LENGTH = 6.6f, STAIR_WIDTH = 2.4f;

    struct Ramp {
        Vector2 start, way; // on the street, into the garage
        float width, open_length;
        double length() const { return open_length / 0.85; } // the rest lies below the street
    };
    static const std::vector<Ramp> RAMPS;
    struct Stair {
        Vector2 facade, out;
        Vector2 along() const { return {out.y, -out.x}; }
        Vector2 centre() const { return facade + out * (STAIR_WIDTH / 2 + WALL); }
    };
    static const std::vector<Stair> STAIRS;

    // Without all of its buildings there is no garage: false, and a warning.
    bool draw(const CityModel& city);
    void open_ground(GroundHoles& holes) const;

    Outline outline;
    std::vector<Outline> openings; // of ramps, then of stairs
    struct Bay {
        Vector2 middle, facing, ends[2];
    };
    struct Lamp {
        Vector2 place, along;
        bool is_lit;
    };
    std::vector<TurnedRect> buildings;
    std::vector<std::pair<Vector2, Vector2>> pillars; // place, and the aisle's direction
    std::vector<Bay> bays;
    std::vector<Lamp> lamps;
    std::vector<std::pair<Vector2, Vector2>> walls; // their middle lines

private:
    bool _join();
    void _furnish(const TurnedRect& building, bool is_corner);
    void _add_bays(const TurnedRect& building);
    void _draw_walls();
    bool _is_free(Vector2 point, double margin);

    std::vector<Outline> _parts, _kept_clear;
    struct Room { // what is left at that distance from all walls
        double margin;
        Outline outline;
        std::vector<Outline> openings;
    };
    std::vector<Room> _rooms;
};

// The same on all machines: decides where cars stand and which lamps flicker. 0 to 1.
double chance_at(Vector2 point);
