#pragma once

#include "math/vector3.h"

class Node;
class Random;

// A bolt that stands for a moment.
void add_lightning(Node& parent, Vector3 foot, Random& random);
