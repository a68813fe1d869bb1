#pragma once

#include "scene/node3d.h"

class MeshInstance;
class Particles;
class PlayerCharacter;
class PointLight;

// The ring of light over a bearer's head. Street enemies leave him alone, and the mates close to him.
class Halo : public Node3D {
public:
    static bool protects(const PlayerCharacter& player);

    explicit Halo(const PlayerCharacter& bearer);

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_look();

    const PlayerCharacter& _bearer;
    double _time = 0, _energy = 0;
    MeshInstance* _ring = nullptr;
    PointLight* _light = nullptr;
    Particles* _sparkles = nullptr;
};
