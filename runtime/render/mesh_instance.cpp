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
    Skeleton* skeleton = nullptr;
    std::vector<Node3D*> nodes; // a bone's is the holder that follows it, made when something hangs there
    auto node_of = [&](int part) -> Node3D& {
        if (part < 0)
            return *root;
        Node3D*& node = nodes[static_cast<std::size_t>(part)];
        if (!node) {
            const Model::Part& bone = model.parts[static_cast<std::size_t>(part)];
            node = &skeleton->add<BoneHolder>(bone.name, bone.bone);
        }
        return *node;
    };
    for (const Model::Part& part : model.parts) {
        if (part.bone >= 0) {
            if (!skeleton)
                skeleton = &node_of(part.parent).add<Skeleton>(model.rig);
            nodes.push_back(nullptr);
            continue;
        }
        Owned<Node3D> node;
        if (part.mesh) {
            auto shown = make<MeshInstance>(part.name, part.mesh);
            shown->skin = part.skin;
            node = std::move(shown);
        } else {
            node = make<Node3D>(part.name);
        }
        node->set_local(part.local);
        nodes.push_back(node.get());
        node_of(part.parent).adopt(std::move(node));
    }
    if (skeleton)
        for (std::size_t i = 0; i < nodes.size(); ++i)
            if (model.parts[i].skin) {
                auto* mesh = static_cast<MeshInstance*>(nodes[i]);
                mesh->skeleton = *skeleton;
                mesh->set_local({});
                mesh->move_to(*skeleton);
            }
    return root;
}
