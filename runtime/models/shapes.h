#pragma once

#include "math/vector2.h"
#include "models/mesh.h"

// Simple bodies to build with, all round their own middle unless told otherwise:
//
//     Surface lamp = make_cylinder(0.05f, 0.04f, 3);
//     lamp.add(make_sphere(0.2f), Transform::at({0, 1.5f, 0}), {1, 0.9, 0.7});
//     add<MeshInstance>("Lampe", share<Mesh>(std::move(lamp)));

Surface make_box(Vector3 size);                                  // each side shows the whole picture
Surface make_cushion(Vector3 size, float rounding);              // a box with soft edges
Surface make_plate(float width, float height);                   // upright, seen from +z
Surface make_floor(float width, float depth, float repeats = 1); // flat, seen from above
Surface make_sphere(float radius, int around = 24, int rings = 12, bool is_half = false); // the upper half
Surface make_ball(Vector3 radii, int around = 24, int rings = 12);
Surface make_cylinder(float bottom, float top, float height, int around = 16, bool has_ends = true); // a cone with 0
Surface make_capsule(float radius, float height, int around = 16, int rings = 8); // height with both caps
Surface make_torus(float inner, float outer, int around = 32, int sides = 12);    // lying
Surface make_prism(Vector3 size); // a roof: its ridge runs along z, at the top of the middle
// Upright walls round a flat outline (x, z) with a lid on top; clockwise from above or not.
Surface make_slab(const std::vector<Vector2>& outline, float bottom, float top);
