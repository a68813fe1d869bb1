#pragma once

#include "base/value.h"
#include "math/polygon.h"

// Reads what all kinds of map objects share. x runs to the east, z to the south; "rot" turns clockwise from above.

inline constexpr float GROUND_Y = 0.03f; // of the flat land; things stand on it
inline constexpr float STOREY = 4;       // of the bunker

Vector2 point_of(const Record& object);
Vector2 end_of(const Record& line);           // without one it runs a metre to the east
Outline polygon_points(const Record& object); // fewer than three: no polygon
float yaw_of(const Record& object);           // of a node that stands there
float stock_y(const Record& object);

bool is_line(const Record& object);
bool is_polygon(const Record& object);
