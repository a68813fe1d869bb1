#pragma once

#include "game/core/map_object.h"

#include <string>
#include <vector>

// One room of the bunker, as its map object tells it, with sizes that can be built. Its inner walls follow from its
// seed alone, so every machine has the same.
struct BunkerRoom {
    static constexpr double CELL = 2.5; // all sizes are whole cells

    explicit BunkerRoom(const Record& object);

    Rect rect; // on the ground; y is the world's z
    int cells_x, cells_z;
    float height;
    int stock; // storey: 0, -1 or -2
    int seed;
    float light;
    bool is_blacklight;
    int enemies;
    std::string name; // on the sign at its door
    std::string use;  // chooses furniture and paint: see bunker_furniture.cpp

    enum Side { NORTH, SOUTH, WEST, EAST };
    struct Door {
        Side side;
        Vector2 at; // its middle, on the outer wall
    };
    std::vector<Door> doors; // in the order of their sides, then from north-west on

    // What is lit by which lamps: none of ours has a shadow, so each storey keeps its own, and so do the rooms on each
    // side of it. It costs nothing, unlike lamps that know their room.
    static constexpr unsigned shell_layer(int stock) { return 2u << -stock; }
    static unsigned room_layer(Vector2 point, int stock);
    unsigned layer() const { return room_layer(rect.centre(), stock); }

    static Vector2 direction(Side side);
    float floor() const { return static_cast<float>(stock) * STOREY; }
    bool holds(Vector2 point, float height) const; // on its storey
    const Door& way_out() const;                   // leads back to the hall; not for rooms without doors

private:
    void _read_doors(const std::string& text);
};

struct BunkerPlan {
    enum Kind { SOLID, DOOR, WINDOW, COVER };
    struct Wall { // between a cell and its neighbour to the east (side 0) or south (side 1)
        int x, z, side;
        Kind kind;
        bool operator==(const Wall&) const = default;
    };
    struct Line {
        Vector2 from, to;
    };

    explicit BunkerPlan(const BunkerRoom& room);
    static Line line_of(const BunkerRoom& room, const Wall& wall);
    bool has_wall(int x, int z, int side) const;

    std::vector<Wall> walls;
    std::vector<Vector2> pillars;

private:
    void _connect(const BunkerRoom& room, class Random& random);
};
