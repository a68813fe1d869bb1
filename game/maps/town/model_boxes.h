#pragma once

#include "math/box3.h"

#include <string>

class Node;

// How large the model files below "objects/" are, from a small table: a server needs it for what they block and never
// opens the files. Nothing, and one warning, for an unknown one.
const Box3* model_box(const Node& node, const std::string& file);
