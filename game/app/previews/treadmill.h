#pragma once

#include "scene/node3d.h"

#include <vector>

// Lines on the floor that run under a figure which walks on the spot. It looks along -z.
class Treadmill : public Node3D {
public:
    explicit Treadmill(Vector3 line);
    void run(double ahead, double to_left); // metres

private:
    std::vector<Node3D*> _lines;
};
