#include "game/play/items/pickup_shapes.h"

#include "base/color_text.h"
#include "base/text.h"
#include "files/content.h"
#include "game/core/teams.h"
#include "game/play/items/item_texts.h"
#include "game/play/items/street_pickup.h"
#include "models/shapes.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>

constexpr float MODEL_SIZE = 0.6f, NAME_TAG_DISTANCE = 12;

namespace {

struct Glow {
    Color color;
    float energy, range, height;
};

// Lamps and glowing paint of a model.
void put_out(Node& model)
{
    if (auto* part = dynamic_cast<MeshInstance*>(&model); part && part->mesh) {
        part->materials.resize(part->mesh->surfaces.size());
        for (std::size_t i = 0; i < part->materials.size(); ++i)
            if (const Shared<Material>& lit = part->shown_material(i); lit && lit->emission != BLACK) {
                auto dark = share<Material>(*lit);
                dark->emission = BLACK;
                part->materials[i] = dark;
            }
    }
    for (Node& child : model.children())
        put_out(child);
}

// Parts of one shape; without `glows` nothing of it shines.
struct ShapeBuilder {
    Node3D& root;
    bool glows;

    void add(Surface surface, float height, Color color, Color emission = BLACK, float energy = 1, float metallic = 0)
    {
        auto material = share<Material>();
        material->albedo = color;
        material->metallic = metallic;
        if (glows) {
            material->emission = emission;
            material->emission_energy = energy;
        }
        auto& part = root.add<MeshInstance>("Teil", share<Mesh>(std::move(surface)));
        part.material = std::move(material);
        part.position.y = height;
    }

    void light(const Glow& glow)
    {
        if (!glows)
            return;
        auto& light = root.add<PointLight>("Licht");
        light.color = glow.color;
        light.energy = glow.energy;
        light.range = glow.range;
        light.position.y = glow.height;
    }

    void box(Color color, Color emission) { add(make_box({0.55f, 0.36f, 0.55f}), 0.25f, color, emission); }

    void pack(Color color, Color lid, Color band)
    {
        add(make_box({0.6f, 0.3f, 0.45f}), 0.2f, color, color, 1.6f);
        add(make_box({0.62f, 0.06f, 0.47f}), 0.2f, band, band);
        add(make_box({0.3f, 0.05f, 0.3f}), 0.4f, lid);
        light({color, 2, 4, 0.8f});
    }

    void canister(Color color)
    {
        add(make_cylinder(0.16f, 0.16f, 0.5f), 0.3f, color, color, 1.4f);
        add(make_cylinder(0.12f, 0.1f, 0.08f), 0.59f, {0.42, 0.44, 0.46}, BLACK, 1, 0.7f);
        light({color, 2, 4, 0.9f});
    }

    void supply(PickupKind kind, Color team)
    {
        switch (kind) {
        case PickupKind::HEALTH: return box({0.1, 0.85, 0.22}, {0, 0.45, 0.08});
        case PickupKind::AMMO: return box({1, 0.66, 0.08}, {0.6, 0.28, 0});
        case PickupKind::GRENADE: return box({0.08, 0.45, 1}, {0, 0.18, 1});
        case PickupKind::DRONE: return pack({0.65, 0.2, 1}, {0.2, 0.2, 0.22}, team);
        case PickupKind::MINES: return pack({0.45, 1, 0.35}, {0.12, 0.2, 0.1}, team);
        case PickupKind::SMOKE: return canister(team);
        case PickupKind::ITEM: return;
        }
    }

    void item(const std::string& art, Color color, bool is_tinted)
    {
        static constexpr std::pair<std::string_view, PickupKind> LIKE_SUPPLIES[]
            = {{"medipack", PickupKind::HEALTH}, {"granate", PickupKind::GRENADE}, {"drohne", PickupKind::DRONE},
                {"mine", PickupKind::MINES}, {"rauch", PickupKind::SMOKE}};
        for (const auto& [name, kind] : LIKE_SUPPLIES)
            if (name == art)
                return supply(kind, WHITE);
        if (art != "quest")
            return box(color, color.darkened(0.4));
        if (is_tinted) {
            add(make_box({0.12f, 0.35f, 0.12f}), 0.25f, color, color);
            return light({color, 1.2f, 3, 0.6f});
        }
        add(make_box({0.35f, 0.35f, 0.35f}), 0.25f, {1, 0.84, 0.1}, {0.9, 0.6, 0});
        light({{1, 0.8, 0.2}, 2.5f, 5, 0.8f});
    }

    bool model(const std::string& file, const std::string& item, Color color)
    {
        if (file.empty())
            return false;
        const std::string path = "objects/" + file;
        const Shared<const Model> model = has_content(path) ? Model::load(path) : nullptr;
        if (!model) {
            warn("Item %s: Modell %s fehlt, nehme die Kiste.", item, path);
            return false;
        }
        const Box3& box = model->bounds();
        const Vector3 size = box.size();
        const float scale = MODEL_SIZE / std::max({size.x, size.y, size.z, 0.001f});
        Node3D& shown = root.adopt(build_model(*model));
        if (!glows)
            put_out(shown);
        shown.scale = {scale, scale, scale};
        const Vector3 middle = box.middle() * scale;
        shown.position = {-middle.x, 0.05f - box.low.y * scale, -middle.z};
        light({color, 1.5f, 3.5f, 0.8f});
        return true;
    }
};

} // namespace

void add_pickup_shape(Node3D& pickup, PickupKind kind, const Record& look)
{
    const int team = look.whole("team", -1);
    const bool is_item = kind == PickupKind::ITEM;
    ShapeBuilder shape{pickup, !is_item || look.flag("gl", true)};
    if (!is_item)
        shape.supply(kind, team < 0 ? WHITE : Teams::color(team));
    else if (const Color color = color_of(look.text("col"), ItemTexts::DEFAULT_COLOR);
             !shape.model(look.text("md"), look.text("item"), color))
        shape.item(look.text("art"), color, look.flag("fb"));

    if (const std::string name = look.text("pl"); !name.empty()) {
        auto& tag = pickup.add<Label3D>("Name", name);
        tag.size = 48;
        tag.metres_per_pixel = 0.004f;
        tag.outline = 12;
        tag.grows_until = Label3D::OVER_HEADS;
        tag.outline_color = BLACK.alpha(0.85);
        tag.to = NAME_TAG_DISTANCE;
        tag.position.y = 0.75f;
    }
}
