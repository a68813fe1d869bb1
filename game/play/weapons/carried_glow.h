#pragma once

#include "base/color.h"
#include "scene/node3d.h"

class MeshInstance;
class PlayerCharacter;
class PointLight;

// The burning glow stick that a player carries: its light, and for others the stick at the vest.
class CarriedGlow : public Node3D {
public:
    explicit CarriedGlow(PlayerCharacter& player);

    struct Shine {
        Color color;
        float strength; // 0: nothing burns; a fresh stick needs some seconds to 1
    };
    static Shine of(const PlayerCharacter& player);

private:
    void ready() override;
    void frame(double seconds) override;

    PlayerCharacter& _player;
    MeshInstance* _tube = nullptr;
    PointLight* _light = nullptr;
};
