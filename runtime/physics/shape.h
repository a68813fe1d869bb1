#pragma once

#include "base/shared.h"
#include "math/box3.h"
#include "math/transform.h"

#include <vector>

// Corners and faces from which a Shape is made; any number of pieces go into one. Faces run clockwise, seen from
// outside.
struct Triangles {
    std::vector<Vector3> corners;
    std::vector<int> faces; // three corners each

    void add(const Triangles& more, const Transform& place = {});
    void add_face(Vector3 a, Vector3 b, Vector3 c);
    void add_box(Vector3 size, const Transform& middle = {});
    void add_cylinder(float radius, float height, const Transform& middle = {}); // upright, of eight or twelve sides
    void add_hull(const std::vector<Vector3>& points);
    // Heights above a flat grid with `columns` points from west to east, row after row from north to south; the first
    // point lies at 0, 0.
    void add_height_field(const std::vector<float>& heights, int columns, float cell);
};

// What bodies are made of: triangles that never change, shared by all copies. Making one takes its time and may be
// done in any thread.
class Shape {
public:
    // A ray that starts inside of a closed shape doesn't see it from there; an open one (walls of a town, ground) is
    // hit from both sides.
    enum Kind { CLOSED, OPEN };

    Shape() = default; // nothing
    explicit Shape(const Triangles& triangles, Kind kind = CLOSED);
    static Shape box(Vector3 size, Vector3 middle = {});
    static Shape cylinder(float radius, float height, Vector3 middle = {});
    static Shape hull(const std::vector<Vector3>& points);

    explicit operator bool() const { return static_cast<bool>(_data); }
    Box3 bounds() const;

private:
    friend class PhysicsWorld;
    struct Data;
    Shared<const Data> _data;
};
