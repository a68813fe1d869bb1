#pragma once

#include "base/value.h"

class Node;

// The woods beyond the distance to which trees grow: who looks over the roofs sees forest, not painted
// ground. Each outline holds x, z, x, z, ...
void add_far_woods(Node& world, const Array& outlines);
