#pragma once

#include "scene/node3d.h"

// The interceptor as it sits on its launcher and as it flies.
class AntiDroneModel : public Node3D {
public:
    AntiDroneModel();

    void turn_rotors(double radians);
    struct Flight {
        float size; // beside the one in the hand
        float light_range, light_energy, glow;
        bool glows_through_walls = false;
    };
    static const Flight IN_GAME;
    void take_off(const Flight& flight = IN_GAME); // a light at its tail shows far away where it is

private:
    Handle<Node3D> _rotors[4], _lamp;
};
