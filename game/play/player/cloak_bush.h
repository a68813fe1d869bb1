#pragma once

#include "scene/node3d.h"

class PlayerCharacter;

// The bush that others see instead of a cloaked player. The player itself sees a green shimmer.
class CloakBush : public Node3D {
public:
    explicit CloakBush(PlayerCharacter& player);

private:
    void frame(double seconds) override;
    void _build();

    PlayerCharacter& _player;
    int _shown = -1;
};
