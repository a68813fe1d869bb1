#pragma once

#include "render/mesh_instance.h"

// A soft dark spot below somebody's feet. Under the sky's light alone, and where nothing has a sun shadow, people would
// float.
class GroundShade : public MeshInstance {
public:
    GroundShade();
};
