#pragma once

#include "base/shared.h"
#include "math/transform.h"
#include "models/clip.h"
#include "models/material.h"
#include "models/mesh.h"
#include "models/rig.h"

// A model file as it was read: names, nodes, materials, skins and clips are kept as they stand, faces are turned to
// clockwise. Works without a display; pictures are only read when drawn. `build_model` (render/mesh_instance.h) makes
// nodes of it.
class Model {
public:
    // glTF, text or binary, packaged or by its whole path; each file once in this program. Nothing, and one warning,
    // when it is missing or damaged; `has_content` tells the two apart.
    static Shared<const Model> load(const std::string& path);

    struct Part {
        std::string name;
        int parent = -1; // parents come first
        Transform local;
        Shared<Mesh> mesh;
        Shared<const Skin> skin;
        int bone = -1; // this part is that bone of the rig
    };
    std::vector<Part> parts;
    std::vector<Shared<Mesh>> meshes; // also those that no part shows; far versions hang at their mesh
    std::vector<Shared<Material>> materials;

    Shared<const Rig> rig; // nothing without skins
    std::vector<Shared<const Skin>> skins;
    std::vector<Shared<const Clip>> clips;
    Shared<const Clip> clip(std::string_view name) const;

    const Part* find(std::string_view name) const;
    Transform place_of(const Part& part) const;    // in the model
    const Box3& bounds() const { return _bounds; } // of all shown meshes, in the model's axes

private:
    void _measure();
    Box3 _bounds;
};
