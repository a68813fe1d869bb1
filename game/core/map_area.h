#pragma once

#include "math/polygon.h"
#include "math/vector3.h"

class Record;

// A stretch of the map that content marks for some purpose: a zone, a place to reach, where a sound is heard.
// Map objects of the type "area" are read into one of these.
class MapArea {
public:
    static constexpr const char* TYPE = "area";

    MapArea() = default;
    explicit MapArea(const Record& object);
    static MapArea of_outline(Outline outline); // two corners are a line, such as a fence; at any height

    bool contains(Vector3 point) const;
    bool contains(Vector2 point) const;      // at any height
    double distance_to(Vector2 point) const; // 0 inside
    Vector3 way_out(Vector3 from) const;     // flat, of length 1; nothing right in the middle
    MapArea grown(double by) const;          // outlines stay as they are
    Vector2 middle() const;                  // of an outline: of its corners
    Outline corners() const;                 // of a circle: the square given beside it
    Outline border(double spacing) const;    // all round, with a point every so many metres
    bool is_round() const { return _shape == CIRCLE; }
    bool is_outline() const { return _shape == OUTLINE; }

    Vector2 centre;
    double lowest = -10, highest = 100;

private:
    enum Shape { RECTANGLE, CIRCLE, OUTLINE } _shape = RECTANGLE;
    double _radius = 5;
    Vector2 _half{5, 5};
    double _turn = 0; // radians, x towards z
    Outline _outline;
};
