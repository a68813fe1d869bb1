#pragma once

#include "models/model.h"
#include "models/skeleton.h"
#include "render/visual.h"

// A mesh that stands in the world. Thousands are fine when they share meshes and materials; what never moves is better
// merged (render/static_batch.h).
//
// A surface shows, in this order: `material` of the node, `materials` of its surface, the mesh's own.
class MeshInstance : public Visual {
public:
    explicit MeshInstance(std::string name = "", Shared<Mesh> mesh = nullptr);

    Shared<Mesh> mesh;
    std::vector<Shared<Material>> materials; // by surface; empty places mean the mesh's own

    const Shared<Material>& shown_material(std::size_t surface) const;

    // For meshes with joints and weights. The mesh then stands where its skeleton stands and its own place is ignored.
    // The renderer asks for the bones once for each skin, when the figure is in view, and bends the mesh in the vertex
    // shader, so all figures may share meshes and materials. At most 256 binds.
    Handle<Skeleton> skeleton; // nothing: as it was modelled
    Shared<const Skin> skin;

private:
    Box3 box() const override;
    const Node3D& stands_with() const override;
    void show(DrawList& list, const Placed& placed) override;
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
    Box3 box() const override;
    void show(DrawList& list, const Placed& placed) override;

    std::vector<Instance> _instances;
    mutable Box3 _bounds; // of all copies, when _measured
    mutable bool _is_measured = false;
};

// A node for each part of the model, with its names. With skins the root holds a Skeleton in place of bone nodes, below
// it the skinned meshes and, at BoneHolders, what the file hangs on bones.
Owned<Node3D> build_model(const Model& model, std::string name = "Modell");
