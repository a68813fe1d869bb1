#pragma once

#include "render/mesh_instance.h"

// Pellets that came to rest: they lie for two minutes and then shrink away. One draw for all of them.
class LyingBBs : public InstancedMesh {
public:
    LyingBBs();
    static void fall_from(const Node& near, Vector3 point, Color color); // onto the ground below, if there is any

    static constexpr int MAX_BBS = 2500;

private:
    void frame(double seconds) override;
    void _lay(Vector3 point, Color color);
    std::size_t _next = 0;
};
