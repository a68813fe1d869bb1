#include "render/mesh_instance.h"

#include "math/scalar.h"
#include "render/draw_list.h"

#include <algorithm>

MeshInstance::MeshInstance(std::string name, Shared<Mesh> mesh) : Visual(std::move(name)), mesh(std::move(mesh)) {}

const Shared<Material>& MeshInstance::shown_material(std::size_t surface) const
{
    if (material)
        return material;
    if (surface < materials.size() && materials[surface])
        return materials[surface];
    return mesh->surfaces[surface].material;
}

Box3 MeshInstance::box() const
{
    if (!mesh || !extent.is_empty())
        return mesh ? extent : Box3();
    const Box3& box = mesh->bounds();
    // A figure bends and lies down.
    return skeleton ? box.grown(box.size().length() * 0.5f) : box;
}

const Node3D& MeshInstance::stands_with() const { return skeleton ? static_cast<const Node3D&>(*skeleton) : *this; }

// The version for that distance; size is the largest scale of the thing.
static const Shared<Mesh>& version_for(const Shared<Mesh>& mesh, float distance, float size, bool is_shadow)
{
    const Shared<Mesh>* chosen = &mesh;
    for (const Mesh::Far& far : mesh->far_versions)
        if (is_shadow || distance > far.from * size)
            chosen = &far.mesh;
    return *chosen;
}

static ByteColor with_opacity(Color tint, float opacity) { return tint.alpha(tint.a * opacity); }

void MeshInstance::show(DrawList& list, const Placed& placed)
{
    GpuInstance instance{placed.place, with_opacity(tint, placed.opacity), numbers};
    if (skeleton && skin)
        instance.numbers.w = static_cast<float>(list.bone_row(*skeleton, skin));
    const float middle = placed.box.middle().distance(list.eye.place);
    const Shared<Mesh>& shown = version_for(mesh, placed.distance, placed.place.scale().y, list.eye.is_shadow);
    for (std::size_t i = 0; i < shown->surfaces.size(); ++i) {
        const bool is_same = shown == mesh || i < mesh->surfaces.size();
        const Shared<Material>& look = material || (is_same && i < materials.size() && materials[i])
            ? shown_material(i)
            : shown->surfaces[i].material;
        const bool blends = look && look->blend > Material::CUT_OUT;
        list.add(shown, i, look, &instance, 1, blends ? middle : placed.distance);
        if (overlay && !list.eye.is_shadow)
            list.add(shown, i, overlay, &instance, 1, middle, true);
    }
}

InstancedMesh::InstancedMesh(std::string name, Shared<Mesh> mesh) : Visual(std::move(name)), mesh(std::move(mesh)) {}

void InstancedMesh::set(std::vector<Instance> instances)
{
    _instances = std::move(instances);
    _is_measured = false;
}

void InstancedMesh::set(std::size_t number, const Instance& instance)
{
    if (number >= _instances.size())
        _instances.resize(number + 1);
    _instances[number] = instance;
    _is_measured = false;
}

Box3 InstancedMesh::box() const
{
    if (!mesh || !extent.is_empty())
        return mesh ? extent : Box3();
    if (!_is_measured) {
        _bounds = {};
        for (const Instance& instance : _instances)
            _bounds.add(instance.place * mesh->bounds());
        _is_measured = true;
    }
    return _bounds;
}

void InstancedMesh::show(DrawList& list, const Placed& placed)
{
    struct Copy {
        float distance;
        const Shared<Mesh>* version;
        std::size_t number;
    };
    std::vector<Copy> copies;
    copies.reserve(_instances.size());
    const Vector3 centre = mesh->bounds().middle();
    const float radius = mesh->bounds().size().length() * 0.5f, whole = placed.place.axis(1).length();
    for (std::size_t i = 0; i < _instances.size(); ++i) {
        const Transform& own = _instances[i].place;
        const Vector3 stretch = own.scale();
        const float size = std::max(stretch.x, std::max(stretch.y, stretch.z)) * whole;
        const Vector3 at = placed.place * (own * centre);
        if (size <= 0 || !list.eye.frustum.sees(at, radius * size))
            continue;
        const float distance = at.distance(list.eye.place);
        if (to > 0 && distance - radius * size > to)
            continue;
        const Vector3 reach = Vector3{1, 1, 1} * (radius * size);
        if (!list.eye.shows({at - reach, at + reach}))
            continue;
        copies.push_back({distance, &version_for(mesh, distance, size, list.eye.is_shadow), i});
    }
    std::sort(copies.begin(), copies.end(), [](const Copy& a, const Copy& b) {
        return a.version != b.version ? a.version < b.version : a.distance < b.distance;
    });
    std::vector<GpuInstance> instances;
    for (std::size_t i = 0; i < copies.size();) {
        const Shared<Mesh>& version = *copies[i].version;
        const float nearest = copies[i].distance;
        instances.clear();
        for (; i < copies.size() && copies[i].version == &version; ++i) {
            const Instance& copy = _instances[copies[i].number];
            float opacity = placed.opacity;
            if (to > 0 && fade > 0)
                opacity *= clamp((to - copies[i].distance) / fade, 0.f, 1.f);
            const Color own = copy.tint;
            instances.push_back({placed.place * copy.place,
                with_opacity({own.r * tint.r, own.g * tint.g, own.b * tint.b, own.a * tint.a}, opacity), copy.numbers});
        }
        for (std::size_t surface = 0; surface < version->surfaces.size(); ++surface)
            list.add(version, surface, material ? material : version->surfaces[surface].material, instances.data(),
                instances.size(), nearest);
    }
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
