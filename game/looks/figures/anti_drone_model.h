#pragma once

#include "scene/node3d.h"

// The interceptor as it sits on its launcher and as it flies.
class AntiDroneModel : public Node3D {
public:
    AntiDroneModel();

    void turn_rotors(double radians);
    void take_off(); // larger than in the hand, and a light at its tail shows far away where it is

private:
    Handle<Node3D> _rotors[4], _lamp;
};
