#pragma once

#include "scene/node3d.h"

// All pieces of the New Year's show side by side, again and again: --hour=22 --seed=5
class FireworksPreview : public Node3D {
public:
    FireworksPreview();

private:
    void ready() override;
    void _light_all(std::uint32_t seed);
};
