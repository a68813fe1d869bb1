#pragma once

#include "game/maps/town/map_parts.h"
#include "math/squares.h"
#include "scene/node3d.h"

#include <unordered_map>

// The home town's small things, and how they sound: hedges rustle when somebody pushes through, sand crunches.
class Neighborhood : public Node3D {
public:
    // Nobody puts garden fences up there.
    static constexpr Rect AREA{-115, 5, 100, 100}, AREA_STREET{-135, -70, 160, 75};

    Neighborhood() : Node3D("Neighborhood") {}

    void add_brush(const std::vector<BrushArea>& areas);
    const char* footstep_effect(Vector3 place) const;

private:
    void enter_world() override;
    void step(double seconds) override;
    bool _is_in_brush(Vector3 place);

    std::vector<BrushArea> _brush;
    ThingsBySquare<int> _by_place{16}; // made anew after areas were added
    std::vector<SandArea> _sand;
    struct Walker {
        Vector3 place;
        double pause = 0;
    };
    std::unordered_map<int, Walker> _walkers; // by peer
};
