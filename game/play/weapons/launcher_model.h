#pragma once

#include "scene/node3d.h"

class AntiDroneModel;
class PlayerCharacter;
class SoundPlayer;

// The launcher in its owner's hands, with the interceptor on it. Its rotors start to turn when it is aimed.
class LauncherModel : public Node3D {
public:
    explicit LauncherModel(const PlayerCharacter& player);

private:
    void frame(double seconds) override;

    const PlayerCharacter& _player;
    AntiDroneModel& _drone;
    SoundPlayer& _hum;
};
