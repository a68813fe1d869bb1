#pragma once

#include "models/model.h"
#include "render/visual.h"

// A mesh that stands in the world. Thousands are fine when they share meshes and materials; what never moves is better
// merged (models/static_batch.h).
//
// A surface shows, in this order: `material` of the node, `materials` of its surface, the mesh's own.
class MeshInstance : public Visual {
public:
    explicit MeshInstance(std::string name = "", Shared<Mesh> mesh = nullptr);

    Shared<Mesh> mesh;
    std::vector<Shared<Material>> materials; // by surface; empty places mean the mesh's own

    const Shared<Material>& shown_material(std::size_t surface) const;

    // For meshes with joints and weights: a transform a joint, from the mesh at rest into this node's axes, that is
    // pose of the bone x Bind::from_mesh. Whoever moves the skeleton writes them after the last pose of the frame.
    // Empty: the mesh stands as it was modelled. The renderer keeps one row of a texture for each such node and skins
    // in the vertex shader, so all of them may share meshes and materials. At most 256 joints.
    std::vector<Transform> bones;
    bool was_seen() const { return _was_seen; } // in the last picture; nobody needs to pose what wasn't

private:
    friend class DrawList;
    bool _was_seen = true;
};

// Many copies of one mesh in one draw: trees, bulbs, fence boards. The renderer leaves out the copies that aren't in
// view and picks a far version for each.
class InstancedMesh : public Visual {
public:
    explicit InstancedMesh(std::string name = "", Shared<Mesh> mesh = nullptr);

    struct Instance {
        Transform place; // in this node's axes; scaled to 0 it is gone
        ByteColor tint;
        FourFloats numbers;
    };
    Shared<Mesh> mesh;

    const std::vector<Instance>& instances() const { return _instances; }
    void set(std::vector<Instance> instances);
    void set(std::size_t number, const Instance& instance);
    void add(const Instance& instance) { set(_instances.size(), instance); }
    std::size_t count() const { return _instances.size(); }

private:
    friend class DrawList;
    std::vector<Instance> _instances;
    struct Ball {
        Vector3 centre;
        float radius;
    };
    std::vector<Ball> _balls; // where each copy is, in this node's axes
    Bounds _bounds;
    const Mesh* _measured = nullptr;
};

// A node for each part of the model, with its names; its root is named after the file.
Owned<Node3D> build_model(const Model& model, std::string name = "Modell");
