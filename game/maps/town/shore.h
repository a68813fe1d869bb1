#pragma once

#include "base/value.h"
#include "math/polygon.h"

class Node;

// Low banks of earth and grass along open water, which make it lie deeper than the lawn. Each line holds x, z, x, z,
// ... with the water on its right; its ends run out flat. `land` is what the ground's picture shows.
void add_shores(Node& world, const Array& lines, const Rect& land);
