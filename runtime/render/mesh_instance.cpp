#include "render/mesh_instance.h"

MeshInstance::MeshInstance(std::string name, Shared<Mesh> mesh) : Visual(std::move(name)), mesh(std::move(mesh)) {}

const Shared<Material>& MeshInstance::shown_material(std::size_t surface) const
{
    if (material)
        return material;
    if (surface < materials.size() && materials[surface])
        return materials[surface];
    return mesh->surfaces[surface].material;
}

InstancedMesh::InstancedMesh(std::string name, Shared<Mesh> mesh) : Visual(std::move(name)), mesh(std::move(mesh)) {}

void InstancedMesh::set(std::vector<Instance> instances)
{
    _instances = std::move(instances);
    _measured = nullptr;
}

void InstancedMesh::set(std::size_t number, const Instance& instance)
{
    if (number >= _instances.size())
        _instances.resize(number + 1);
    _instances[number] = instance;
    _measured = nullptr;
}

Owned<Node3D> build_model(const Model& model, std::string name)
{
    auto root = make<Node3D>(std::move(name));
    std::vector<Node3D*> nodes;
    for (const Model::Part& part : model.parts) {
        Owned<Node3D> node = part.mesh ? Owned<Node3D>(make<MeshInstance>(part.name, part.mesh)) : make<Node3D>(part.name);
        node->set_local(part.local);
        nodes.push_back(node.get());
        (part.parent < 0 ? *root : *nodes[static_cast<std::size_t>(part.parent)]).adopt(std::move(node));
    }
    return root;
}
