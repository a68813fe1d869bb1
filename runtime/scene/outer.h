#pragma once

class Node;
class Node3D;

// The nearest node above that has a place; those without one in between change nothing.
const Node3D* outer_of(const Node& node);
