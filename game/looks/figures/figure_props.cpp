#include "game/looks/figures/figure_props.h"

#include "game/core/item_kinds.h"
#include "game/looks/figures/anti_drone_model.h"
#include "game/looks/figures/classic_models.h"
#include "game/looks/figures/glow_gun.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

static constexpr Color DARK{0.08, 0.08, 0.09}, GREY{0.25, 0.27, 0.3}, OLIVE{0.3, 0.38, 0.2}, SAND{0.55, 0.5, 0.4};
static constexpr const char* ANTIDRONE_DEVICE = "objects/anti_drohnen_geraet.glb";
static constexpr Vector3 ANTIDRONE_GRIP{0, -0.07f, 0.1f}, ANTIDRONE_SEAT{0, 0.103f, -0.12f};

static Owned<Node3D> shape(Surface surface, Color color, Vector3 place, float pitch = 0)
{
    auto material = share<Material>();
    material->albedo = color;
    material->roughness = 0.7f;
    surface.material = material;
    auto node = make<MeshInstance>("", share<Mesh>(std::move(surface)));
    node->position = place;
    node->rotation.x = static_cast<float>(radians(pitch));
    return node;
}

Owned<Node3D> build_pistol_prop()
{
    if (Owned<Node3D> model = ClassicModels::build_fitted(FigureProps::PISTOL_MODEL, FigureProps::PISTOL_LENGTH)) {
        model->position = {0, 0.035f, -0.07f};
        model->rotation.y = static_cast<float>(PI / 2); // the file's barrel points to +x
        return model;
    }
    Owned<Node3D> both = make<Node3D>("");
    both->adopt(shape(make_box({0.03f, 0.04f, 0.17f}), DARK, {0, 0.03f, -0.06f}));
    both->adopt(shape(make_box({0.028f, 0.1f, 0.04f}), DARK, {0, -0.03f, 0}, 15));
    return both;
}

Owned<Node3D> build_drone_control()
{
    constexpr Color SCREEN{0.2, 0.45, 0.6}, STICKS{0.6, 0.62, 0.65};
    constexpr float MIDDLE = -0.09f, AHEAD = -0.06f;
    auto control = make<Node3D>("");
    control->adopt(shape(make_box({0.22f, 0.03f, 0.12f}), GREY, {MIDDLE, 0, AHEAD}));
    control->adopt(shape(make_box({0.09f, 0.005f, 0.055f}), SCREEN, {MIDDLE, 0.0165f, AHEAD - 0.015f}));
    for (const float side : {-1.f, 1.f}) {
        const float x = MIDDLE + side * 0.07f;
        control->adopt(
            shape(make_box({0.045f, 0.045f, 0.075f}), DARK, {x + side * 0.012f, -0.018f, AHEAD + 0.03f}, 20));
        control->adopt(shape(make_cylinder(0.004f, 0.004f, 0.03f), STICKS, {x, 0.03f, AHEAD}));
        control->adopt(shape(make_sphere(0.008f, 10, 6), DARK, {x, 0.046f, AHEAD}));
        control->adopt(shape(make_cylinder(0.005f, 0.004f, 0.11f), DARK, {x, 0.045f, AHEAD - 0.07f}, -35));
    }
    return control;
}

Owned<Node3D> build_antidrone_prop()
{
    auto both = make<Node3D>("");
    if (const Shared<const Model> device = Model::load(ANTIDRONE_DEVICE))
        both->adopt(build_model(*device)).position = -ANTIDRONE_GRIP;
    both->add<AntiDroneModel>().position = ANTIDRONE_SEAT - ANTIDRONE_GRIP;
    return both;
}

static void collect_rifle(Node& node, std::vector<Handle<Node3D>>& parts)
{
    for (Node& child : node.children()) {
        if (auto* part = dynamic_cast<MeshInstance*>(&child); part && part->name().starts_with("Gewehr"))
            parts.emplace_back(part);
        collect_rifle(child, parts);
    }
}

bool FigureProps::setup(Node3D& figure, Skeleton& skeleton)
{
    const int hand = skeleton.pose.rig().find("RightHand");
    if (hand < 0)
        return false;
    collect_rifle(figure, _rifle);
    Node3D& holder = skeleton.add<BoneHolder>("HandProps", hand);
    // At rest a prop's axes are the figure's.
    const BonePlace back{{}, skeleton.pose.rig()[hand].at_rest.turn.inverse()};
    auto add = [&](std::string_view name, Owned<Node3D> prop) {
        Node3D& place = holder.add<Node3D>(std::string(name));
        place.set_local(back.transform());
        place.is_shown = false;
        place.adopt(std::move(prop));
        _props.push_back({name, place});
    };
    add("pistol", build_pistol_prop());
    add("slower", build_glow_gun_prop(ItemKind::SLOWER));
    add("pusher", build_glow_gun_prop(ItemKind::PUSHER));
    add("ball", shape(make_sphere(0.04f, 16, 8), OLIVE, {0, 0.01f, -0.03f}));
    add("lamp", shape(make_cylinder(0.022f, 0.026f, 0.22f), GREY, {0, 0, -0.09f}, 90));
    add("device", build_drone_control());
    add("antidrone", build_antidrone_prop());
    add("small", shape(make_box({0.05f, 0.04f, 0.09f}), SAND, {0, 0, -0.04f}));
    _drone = holder.find<Node3D>("Drohne");
    return true;
}

void FigureProps::show_for(ItemKind item, bool is_there)
{
    const std::string_view wanted = is_there ? traits_of(item).prop : "";
    if (wanted == _shown)
        return;
    _shown = wanted;
    for (const Handle<Node3D>& part : _rifle)
        if (part)
            part->is_shown = wanted == "rifle";
    for (const Prop& prop : _props)
        if (prop.holder)
            prop.holder->is_shown = prop.name == wanted;
}

void FigureProps::show_mounted_drone(bool is_there)
{
    if (_drone)
        _drone->is_shown = is_there;
}
