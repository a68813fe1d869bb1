#pragma once

#include "math/vector2.h"

#include <vector>

// Outlines on the ground or in a picture: corners in order, the last one joined to the first. On the ground a
// Vector2 holds x and z.
using Outline = std::vector<Vector2>;

double signed_area(const Outline& outline); // positive: x turns towards y
bool contains(const Outline& outline, Vector2 point);
double distance_to_outline(const Outline& outline, Vector2 point); // of the line itself, also from inside
Vector2 nearest_on_line(Vector2 a, Vector2 b, Vector2 point);      // between a and b
Rect bounds_of(const Outline& outline);

// Strict corners only, from the one with the smallest x (then y), with a positive area. Fewer than three: no hull.
Outline convex_hull(std::vector<Vector2> points);

struct TurnedRect {
    Vector2 centre;
    Vector2 axis; // direction of the hull's edge that it lies flush against
    Vector2 half; // half the extent along the axis, and across
};
// The smallest; of equal ones the first in the hull's order. False: the points have no area.
bool least_rectangle(const std::vector<Vector2>& points, TurnedRect& found);

struct Piece {
    Outline outline;
    bool is_hole = false;
};
std::vector<Piece> join(const std::vector<Outline>& outlines);
std::vector<Piece> cut_out(const std::vector<Outline>& from, const std::vector<Outline>& holes);
std::vector<Piece> common_part(const std::vector<Outline>& a, const std::vector<Outline>& b);
std::vector<Piece> grown(const std::vector<Outline>& outlines, double by); // square corners; below 0 it shrinks

// Three corner numbers a triangle, all with the winding of the outline. False when the outline crosses itself or has
// no area; nothing is to be drawn then.
bool triangulate(const Outline& outline, std::vector<int>& corners);

// Three point numbers a triangle, all with a positive area. Points that coincide are left out.
std::vector<int> delaunay(const std::vector<Vector2>& points);
