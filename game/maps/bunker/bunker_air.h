#pragma once

#include "scene/node3d.h"

class DirectionalLight;
class Environment;

// What lights the bunker beside its lamps: everywhere alike, and less in dark rooms.
class BunkerAir : public Node3D {
public:
    BunkerAir();
    void set_mood(double light, double seconds); // 0 to 1, of the room where one is; follows slowly

private:
    Environment& _environment;
    DirectionalLight& _fill;
    double _mood = 1;
};
