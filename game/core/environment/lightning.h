#pragma once

#include "math/vector3.h"

class Node;
class Random;

// A bolt that stands for a moment. The further away it is from the eye, the wider, or nobody would see it.
void add_lightning(Node& parent, Vector3 foot, double distance, Random& random);
