#pragma once

#include "scene/node3d.h"

// Seven lights over the bog that wander about at night. They stand still while nobody sees them.
class VillageWisps : public Node3D {
public:
    VillageWisps();

private:
    void ready() override;
    void frame(double seconds) override;

    struct Wisp {
        Node3D& node;
        double phase;
    };
    std::vector<Wisp> _wisps;
    double _time = 0;
};
