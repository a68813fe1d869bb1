#pragma once

#include "math/vector2.h"

// The middle of the home town, where the detailed ground picture and the grass lie.
inline constexpr Rect PLAYFIELD{-239.0, -128.3, 477.7, 258.0};
