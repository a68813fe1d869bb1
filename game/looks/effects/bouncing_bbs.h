#pragma once

#include "game/looks/effects/falling_bb.h"
#include "render/mesh_instance.h"

// Pellets that jump about after a hit or out of a grenade. Those that come to rest lie on as one of LyingBBs.
class BouncingBbs : public InstancedMesh {
public:
    BouncingBbs(std::vector<FallingBb> pellets, Color color, double seconds);

    bool is_burst() const { return _pellets.size() > 1; } // of a grenade

private:
    void ready() override;
    void frame(double seconds) override;
    Instance _shown(const FallingBb& pellet) const;

    std::vector<FallingBb> _pellets;
    Color _color;
    double _left;
};
