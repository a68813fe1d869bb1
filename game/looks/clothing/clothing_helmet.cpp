#include "game/looks/clothing/clothing_helmet.h"

#include "files/content.h"
#include "game/looks/clothing/headwear.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/mesh_instance.h"

#include <algorithm>

static constexpr const char* MODEL = "objects/Kleidung/fast_helm.glb";
static constexpr const char* LAMP_MODEL = "objects/Kleidung/helm_lampe.glb";
static constexpr const char* SIGHT_MODEL = "objects/Kleidung/sichtgeraet.glb";
static constexpr Vector3 LAMP_LENS{-0.148f, 0.146f, 0.09f};

struct HelmetFinish {
    Color color;
    const char* texture;
};
static constexpr HelmetFinish FINISHES[] = {
    {{0.075, 0.075, 0.085}, nullptr},
    {{0.55, 0.45, 0.3}, nullptr},
    {WHITE, "characters/rig/tarn_woodland.png"},
    {WHITE, "characters/rig/tarn_flecktarn.png"},
};

static Shared<Material> helmet_material(int finish, bool is_velcro)
{
    static Shared<Material> materials[4][2];
    finish = clamp(finish, 0, 3);
    Shared<Material>& material = materials[finish][is_velcro];
    if (material)
        return material;
    const HelmetFinish& row = FINISHES[finish];
    const double factor = is_velcro ? 0.82 : 1;
    material = share<Material>();
    material->albedo = {row.color.r * factor, row.color.g * factor, row.color.b * factor};
    material->roughness = is_velcro ? 1 : 0.65f;
    material->depth_offset = is_velcro ? 0.0003f : 0; // its few corners lie on a round shell
    if (row.texture && has_content(row.texture)) {
        material->picture = Texture::load(row.texture);
        material->mapping = Material::FROM_OWN_AXES;
        material->repeats_per_metre = 3.2f;
    }
    return material;
}

template<class Change>
static void for_each_mesh(Node& node, const Change& change)
{
    if (auto* part = dynamic_cast<MeshInstance*>(&node); part && part->mesh)
        change(*part);
    for (Node& child : node.children())
        for_each_mesh(child, change);
}

Node3D* ClothingHelmet::put(Skeleton& skeleton, int finish)
{
    remove(skeleton);
    const int head = skeleton.pose.rig().find("Head");
    const Shared<const Model> model = head < 0 ? nullptr : Model::load(MODEL);
    if (!model)
        return nullptr;
    Node3D& helmet = skeleton.add<BoneHolder>(NODE_NAME, head).adopt(build_model(*model, "Helm"));
    // It is modelled as the figure stands at rest, round the head's bone.
    helmet.set_local(BonePlace{{}, skeleton.pose.rig()[head].at_rest.turn.inverse()}.transform());
    for_each_mesh(helmet, [finish](MeshInstance& part) {
        keep_fine(*part.mesh);
        part.materials.resize(part.mesh->surfaces.size());
        for (std::size_t i = 0; i < part.materials.size(); ++i) {
            const Shared<Material>& own = part.mesh->surfaces[i].material;
            if (own && (own->name == "Helm_Schale" || own->name == "Helm_Klett"))
                part.materials[i] = helmet_material(finish, own->name == "Helm_Klett");
        }
    });
    return &helmet;
}

void ClothingHelmet::remove(Skeleton& skeleton)
{
    if (auto* holder = skeleton.find<Node3D>(NODE_NAME))
        holder->remove();
}

Node3D* ClothingHelmet::put_lamp(Node3D& helmet)
{
    const Shared<const Model> model = Model::load(LAMP_MODEL);
    if (!model)
        return nullptr;
    Node3D& lamp = helmet.adopt(build_model(*model, LAMP_NAME));
    lamp.add<Node3D>(LAMP_TIP).position = LAMP_LENS + Vector3{0, 0, 0.003f};
    set_lamp(lamp, false, false);
    return &lamp;
}

static Shared<Material> glow()
{
    static Shared<Material> material;
    if (!material) {
        material = share<Material>();
        material->albedo = material->emission = {1, 0.97, 0.9};
        material->emission_energy = 4;
    }
    return material;
}

void ClothingHelmet::set_lamp(Node& lamp, bool is_there, bool is_on)
{
    for_each_mesh(lamp, [=](MeshInstance& part) {
        const std::vector<Surface>& surfaces = part.mesh->surfaces;
        auto is_lamp
            = [](const Surface& surface) { return surface.material && surface.material->name.starts_with("Lampe_"); };
        if (std::none_of(surfaces.begin(), surfaces.end(), is_lamp)) // the holder
            return;
        part.is_shown = is_there;
        part.materials.resize(surfaces.size());
        for (std::size_t i = 0; i < surfaces.size(); ++i)
            if (surfaces[i].material && surfaces[i].material->name == "Lampe_Linse")
                part.materials[i] = is_on ? glow() : nullptr;
    });
}

void ClothingHelmet::put_sight(Node3D& helmet)
{
    if (const Shared<const Model> model = Model::load(SIGHT_MODEL))
        helmet.adopt(build_model(*model, "Sichtgeraet"));
}
