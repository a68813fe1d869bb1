#pragma once

#include "base/function.h"
#include "math/polygon.h"
#include "math/squares.h"

#include <string>

class Record;

// Where the game sows trees, bushes and hedges beyond those that the map names: a rule of places alone, so that all
// machines grow the same without telling each other.
struct Plant {
    Vector2 place;
    std::string model; // below "objects/"
    double size = 1;
    double turn = 0; // degrees, as map objects have it
    bool is_tree = false;
};

class PlantRule {
public:
    static constexpr double CELL = 100;

    // The zones and roads of "data/osm_vegetation.json", and where plants stand already.
    PlantRule(const Record& file, const std::vector<Vector2>& existing);

    // Everything in one square of the map. `is_clear` tells whether a plant of that radius has room.
    std::vector<Plant> grow(int cell_x, int cell_z, const Function<bool(Vector2, double)>& is_clear) const;

    static double hash(Vector2 point, double salt);                // 0 to below 1
    static double noise(Vector2 point, double scale, double salt); // smooth, 0 to 1

private:
    enum Kind { FOREST, SCRUB, PARK, GARDEN, SINGLE, GARDEN_BUSH, NONE };
    struct Zone {
        Kind kind;
        Rect box;
        std::vector<Outline> rings;
    };
    struct Road {
        double width;
        Rect box; // with room for hedges
        Outline line;
    };

    struct Growth; // of one square
    void _sow_zones(Growth& growth) const;
    void _line_roads(Growth& growth) const;

    static Kind _zone_kind(const std::string& name);
    static Plant _plant(Kind kind, Vector2 place);
    static Kind _kind_at(Vector2 place, const std::vector<const Zone*>& zones);
    static bool _is_on_road(Vector2 place, const std::vector<const Road*>& roads, const Road* but = nullptr);
    bool _is_near_existing(Vector2 place) const;

    std::vector<Zone> _zones;
    std::vector<Road> _roads;
    ThingsBySquare<Vector2> _single{CELL}, _existing{16};
};
