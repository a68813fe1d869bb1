#pragma once

#include "math/vector3.h"

class Node3D;

// What somebody stands on: stairs and ramps, for those whom one sees from near by.
class GroundBelow {
public:
    // How far it rises a metre to the figure's own x and z. `seen_to`: metres from the camera, beyond it is flat.
    Vector3 slope(const Node3D& figure, float seen_to, double seconds);

private:
    Vector3 _felt, _slope; // at the last look; smooth
    double _until_look = 0;
};
