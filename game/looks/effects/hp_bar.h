#pragma once

#include "render/mesh_instance.h"

// A bar in the world that faces the viewer: somebody's health on the dungeon map, or how long something still lasts.
class HpBar : public MeshInstance {
public:
    explicit HpBar(float width = 1.1f, float height = 0.14f);
    static bool enabled(const Node& node); // whether health is shown
    void make_plain();                     // without a rim, dark grey where it is empty
    void set_share(double share);          // of the health, 0 to 1
    void set_share(double share, Color color);

private:
    double _share = -1;
    Color _color;
};
