#pragma once

#include "render/mesh_instance.h"

// Soft dark spots on the ground below other things. Where the sun throws no real shadows, those of plants reach away
// from it.
struct ShadeOf {
    Box3 box;
    float dark = 0.75f, reach = 0.8f; // beyond the thing, in shares of its size
    float from = 0, to = 0;           // heights above the ground between which the sun is kept off
};
InstancedMesh::Instance ground_shade(const ShadeOf& thing, const Transform& place);
Owned<InstancedMesh> ground_shades(std::vector<InstancedMesh::Instance> shades);

// A soft dark spot below somebody's feet. Under the sky's light alone, and where nothing has a sun shadow, people would
// float.
class GroundShade : public MeshInstance {
public:
    GroundShade();
};
