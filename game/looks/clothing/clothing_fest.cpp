#include "game/looks/clothing/clothing_fest.h"

#include "game/looks/clothing/headwear.h"
#include "render/mesh_instance.h"

static constexpr const char* CLOTH = "Muetze_Stoff";
static constexpr Vector3 SOLDIER_OFFSET{0, 0.1f, -0.005f}, LOOK_OFFSET{0, 0.128f, 0},
    KNEELING_POSITION{0, 1.21f, -0.13f};
static constexpr float SOLDIER_SCALE = 1.28f;                // over the helmet's velcro
static constexpr float LOOK_SCALE = 0.9f, LOOK_TILT = -0.2f; // the head's bone leans forward by as much
static constexpr float HELMET_HEIGHT = 0.19f, HELMET_WIDEN = 1.08f;

static void show_cap(Skeleton& skeleton, bool is_shown)
{
    if (auto* cap = skeleton.find<Node3D>("Kappe"))
        cap->is_shown = is_shown;
}

static Shared<Material> dyed(const Material& own, Color cloth) // one for all hats of a colour
{
    static std::vector<Shared<Material>> known;
    for (const Shared<Material>& material : known)
        if (material->albedo == cloth)
            return material;
    known.push_back(share<Material>(own));
    known.back()->albedo = cloth;
    return known.back();
}

static void dye(Node& node, Color cloth)
{
    if (auto* part = dynamic_cast<MeshInstance*>(&node); part && part->mesh) {
        keep_fine(*part->mesh);
        part->materials.resize(part->mesh->surfaces.size());
        for (std::size_t i = 0; i < part->materials.size(); ++i)
            if (const Shared<Material>& own = part->mesh->surfaces[i].material; own && own->name == CLOTH)
                part->materials[i] = dyed(*own, cloth);
    }
    for (Node& child : node.children())
        dye(child, cloth);
}

void ClothingFest::put_hat(Skeleton& skeleton, Color cloth, bool is_look, const char* path)
{
    remove_hat(skeleton);
    const int head = skeleton.pose.rig().find("Head");
    const Shared<const Model> model = head < 0 ? nullptr : Model::load(path);
    if (!model)
        return;
    Node3D& hat = skeleton.add<BoneHolder>(HAT_NODE, head).adopt(build_model(*model, "Muetze"));
    dye(hat, cloth);
    hat.position = is_look ? LOOK_OFFSET : SOLDIER_OFFSET;
    if (!is_look) {
        hat.scale = Vector3{1, 1, 1} * SOLDIER_SCALE;
        return;
    }
    hat.scale = Vector3{1, 1, 1} * LOOK_SCALE;
    hat.rotation.x = LOOK_TILT;
    show_cap(skeleton, false);
}

void ClothingFest::put_hat_on_kneeling(Node3D& soldier, Color cloth)
{
    const Shared<const Model> model = Model::load(HATS[0]);
    if (!model)
        return;
    Node3D& hat = soldier.adopt(build_model(*model, HAT_NODE));
    dye(hat, cloth);
    hat.position = KNEELING_POSITION;
    hat.scale = Vector3{1, 1, 1} * SOLDIER_SCALE;
}

void ClothingFest::dye_hat(Node3D& figure, Color cloth)
{
    if (auto* hat = figure.find<Node3D>(HAT_NODE))
        dye(*hat, cloth);
}

void ClothingFest::remove_hat(Skeleton& skeleton)
{
    if (auto* hat = skeleton.find<Node3D>(HAT_NODE)) {
        hat->remove();
        show_cap(skeleton, true);
    }
}

void ClothingFest::raise_hat(Skeleton& skeleton)
{
    auto* holder = skeleton.find<Node3D>(HAT_NODE);
    Node3D* hat = holder ? holder->find<Node3D>() : nullptr;
    if (!hat)
        return;
    hat->position *= HELMET_HEIGHT / LOOK_OFFSET.y;
    hat->scale *= HELMET_WIDEN;
}
