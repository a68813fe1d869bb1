#pragma once

#include "scene/node3d.h"

class Fire;
class Particles;
class PointLight;

inline const Group<Fire> FIRES{"fires"};

// What burns in a camp fire or on a torch: flames, smoke, sparks and a flickering light, stronger by night. Machines
// with a display only.
class Fire : public Node3D {
public:
    explicit Fire(double size = 1, std::string name = "Feuer");

    double light_energy = 2.2, light_range = 10;
    double flicker = 1;  // 0: steady
    double strength = 1; // more at a festival

private:
    void ready() override;
    void frame(double seconds) override;
    Particles& _add(const char* name, int amount, double lifetime, double width, double height);

    const double _size;
    PointLight* _light = nullptr;
    double _phase = 0, _time = 0;
};
