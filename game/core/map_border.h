#pragma once

#include "math/polygon.h"

class Node;
class Record;
struct Triangles;

// How far people may go. Nobody passes the hard border; outside the trigger border a level drains, and whoever has none
// left is taken back. On a map without borders everything is inside: map_border(node).
class MapBorder {
public:
    static constexpr double HARD_TOLERANCE = 3;
    static constexpr double DRAIN_SECONDS = 15, REFILL_SECONDS = 5;

    void set_objects(const std::vector<Record>& objects);
    bool has_hard() const { return !_hard.empty(); }
    bool has_trigger() const { return !_trigger.empty(); }
    bool inside_hard(Vector2 point, double margin = 0) const;
    bool inside_hard_deep(Vector2 point, double depth) const; // at least that far from the border
    bool inside_trigger(Vector2 point) const;
    void build_walls(Triangles& walls) const;

private:
    std::vector<Outline> _hard, _trigger;
};

MapBorder& map_border(const Node& node);
