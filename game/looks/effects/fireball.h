#pragma once

#include "scene/node3d.h"

class Particles;

// A grenade or a mine goes off: a flash that dazzles, a ball of fire that turns into smoke, dust from the ground,
// sparks. It lights what is around and goes by itself.
class Fireball : public Node3D {
public:
    explicit Fireball(Vector3 place);

private:
    void ready() override;
    Particles& _burst(const char* name, int amount, double lifetime);
};
