#pragma once

#include "math/vector2.h"

#include <string>
#include <vector>

class CityModel;
class Node3D;
class Record;
struct Surface;

// A way through a building of the town, or an opening for glass in its front: what stands upright in it is cut away.
struct Passage {
    Vector2 centre;
    Vector2 axis{0, -1}; // one goes through along it
    double width = 3.5, height = 3.2, length = 80;
    bool cuts_parallel = false; // walls that run along inside of it, too

    static Passage of(const Record& object); // of the type "passage"
    // Cuts and lines all of them; answers how many. Before the town gets its facades.
    static int apply(CityModel& city, const std::vector<Record>& objects);

    // From the first wall to the last one that a side line meets, along the axis.
    struct Side {
        double from = 1e9, to = -1e9;
        void meet(double at);
    };
    struct Sides {
        Side minus, plus;
    };
    // In the building of that name. False, and a warning: there is none, or the middle of the way meets no wall.
    bool cut(CityModel& city, const std::string& building, Sides* sides = nullptr) const;
    // In the world, from the foot of the building. False, and nothing changed: its middle meets no wall.
    bool cut(Surface& building, double foot, Sides* sides = nullptr) const;
    Vector2 side() const { return {-axis.y, axis.x}; } // the right hand of who looks along the axis

private:
    void _line(Node3D& building, double foot, const Sides& sides) const;
};
