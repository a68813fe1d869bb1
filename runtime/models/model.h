#pragma once

#include "base/shared.h"
#include "math/transform.h"
#include "models/material.h"
#include "models/mesh.h"

// A model file as it was read: names, nodes, materials, skins and clips are kept as they stand, faces are turned to
// clockwise. Works without a display; pictures are only read when drawn. `build_model` (render/mesh_instance.h) makes
// nodes of it.
class Model {
public:
    // glTF, text or binary; each file once in this program. Nothing, and one warning, when it is missing or damaged.
    // `content_exists` tells the two apart, `meshes` says whether it holds any.
    static Shared<const Model> load(const std::string& path);

    struct Part {
        std::string name;
        int parent = -1; // parents come first
        Transform local;
        Shared<Mesh> mesh;
        int skin = -1;
    };
    std::vector<Part> parts;
    std::vector<Shared<Mesh>> meshes; // also those that no part shows; far versions hang at their mesh
    std::vector<Shared<Material>> materials;

    // What a skinned mesh is bound to. `Surface::joints` count along these binds.
    struct Skin {
        struct Bind {
            std::string bone;
            Transform from_mesh; // from the mesh at rest into the bone's own axes
        };
        std::string name;
        std::vector<Bind> binds;
    };
    std::vector<Skin> skins;

    struct Track {
        std::string part; // a bone is a part, too
        enum { PLACE, ROTATION, SCALE } changes;
        enum { STEPS, LINEAR, CUBIC } way; // cubic: slope in, value, slope out for each time
        std::vector<float> times;
        std::vector<FourFloats> values; // rotation: quaternion x, y, z, w
    };
    struct Clip {
        std::string name;
        std::vector<Track> tracks;
    };
    std::vector<Clip> clips;

    const Part* find(std::string_view name) const;
    Transform place_of(const Part& part) const; // in the model
    const Bounds& bounds() const { return _bounds; } // of all shown meshes, in the model's axes

private:
    void _measure();
    Bounds _bounds;
};

Transform from_quaternion(FourFloats rotation, Vector3 place = {}, Vector3 scale = {1, 1, 1});
