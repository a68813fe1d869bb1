#pragma once

#include "math/transform.h"
#include "math/vector2.h"

class Value;

// A stretch of one axis of a plan. Boxes take it either way round; a door's hinge comes first.
struct Range {
    double from = 0, to = 0;

    double low() const { return from < to ? from : to; }
    double high() const { return from < to ? to : from; }
    double length() const { return high() - low(); }
    double middle() const { return (from + to) / 2; }
    Range sorted() const { return {low(), high()}; }
    Range grown(double by) const { return {low() - by, high() + by}; }
    static Range around(double middle, double half) { return {middle - half, middle + half}; }
    static Range of(const Value& pair); // 0 to 0 when it isn't one
    static Range of(const Value& pair, Range otherwise);
};

// Houses are drawn as plans and fitted to buildings of other sizes. On a plan e runs along the front wall, from the
// left end as seen from the street, and n into the house; both start at the inner faces of the walls. The house's own
// axes: x out of the front, y up, the origin in the middle at its foot. Heights are metres in both.
class HousePlan {
public:
    static constexpr float WALL = 0.3f; // of what is built, whatever a template says

    HousePlan(Vector2 size, float depth, float width, bool is_mirrored); // of the plan inside; of the building outside

    Vector3 point(double e, double n, double y = 0) const;
    Vector3 direction(double e, double n) const; // of length 1
    Vector2 size() const { return _size; }
    float longest_side() const { return float(_inside.x > _inside.y ? _inside.x : _inside.y); } // metres
    bool is_inside(Vector3 point) const; // behind the face of the outer walls, at any height

private:
    Vector2 _size, _inside; // x is the width
    bool _is_mirrored;
};
