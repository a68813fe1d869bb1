#pragma once

#include "models/mesh.h"
#include "render/light.h"
#include "render/matrix4.h"

class Tree;

// The lamps of one picture, sorted into a grid seen from above, so that each pixel only asks those that reach it. The
// grid follows the camera.
class LightList {
public:
    static constexpr int MOST = 128, CELLS = 64, IN_CELL = 16;
    static constexpr float CELL = 6; // metres

    void gather(Tree& tree, const OffscreenView* view, Vector3 eye, const Frustum& sight, float farthest);
    bool reach(const Box3& box) const; // does any lamp?

    const DirectionalLight* sun = nullptr;
    const DirectionalLight* moon = nullptr;
    std::vector<FourFloats> lamps;  // three each, as in surface.glsl
    std::vector<std::uint8_t> grid; // numbers of lamps; 255 ends a cell
    FourFloats place;               // Frame::light_grid
    std::vector<FourFloats> rooms;  // two each
    std::vector<unsigned> layers;   // one each, then the sun's and the moon's

    struct ShadowLamp {
        const PointLight* light;
        Vector3 place;
        float importance;
        int number, row; // in `lamps`; in LampShadows
    };
    std::vector<ShadowLamp> with_shadow;
    unsigned shadow_rows[MOST] = {}; // of each lamp, from 1 on; 0: without a shadow
    bool has_spots = false;          // or rooms
    bool has_layers = false;         // some of them don't shine on everything

private:
    void _sort_into_cells(const std::vector<float>& energies);
    int _lit[CELLS + 1][CELLS + 1] = {}; // cells with lamps in the rows and columns before
};

float linear(float srgb);
Vector3 linear(Color color);
