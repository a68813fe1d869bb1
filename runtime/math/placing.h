#pragma once

#include "math/transform.h"
#include "math/vector2.h"

// A point of a plan, so high above it.
inline Vector3 lifted(Vector2 at, double height) { return {float(at.x), float(height), float(at.y)}; }

// Where things stand that run along a way, which is level and of length 1.
Transform upright_along(Vector3 way, Vector3 place);    // x runs along it
Transform upright_facing(Vector3 ahead, Vector3 place); // z runs ahead
// The middle of a board of that thickness: z runs from one end to the other, its upper face through both.
Transform slope_between(Vector3 from, Vector3 to, float thickness);
// The middle of a rod: y runs from end to end.
Transform rod_between(Vector3 from, Vector3 to);
