#pragma once

#include "render/mesh_instance.h"

// The bar above somebody's head, on the dungeon map.
class HpBar : public MeshInstance {
public:
    HpBar();
    static bool enabled(const Node& node);
    void set_share(double share); // 0 to 1

private:
    double _share = -1;
};
