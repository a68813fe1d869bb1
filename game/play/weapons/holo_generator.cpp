#include "game/play/weapons/holo_generator.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/looks/effects/shock_effects.h"
#include "game/play/items/item_catalog.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "scene/tree.h"

constexpr float BALL_SIZE = 2, BALL_SPEED = 300; // as fast as what it accompanies
constexpr int MOST_LIT_BALLS = 8;

static const Group<PointLight> LIT_BALLS{"hologram_lights"};

static bool shocks(const ItemType& type) { return lower_case(trimmed(type.hologram)) == "schock"; }

HoloGenerator HoloGenerator::read(std::string_view badges)
{
    for (const std::string& word : split_list(badges, ' ')) {
        const std::vector<std::string> sides = split(word, '='), parts = split(sides.back(), ':');
        if (sides.size() == 2 && sides[0] == "holo" && parts.size() == 2 && !parts[0].empty())
            return {parts[0], parts[1] == "1"};
    }
    return {};
}

std::string HoloGenerator::written() const { return item.empty() ? "" : format(" holo=%s:%d", item, int(is_on)); }

// --- The box -----------------------------------------------------------------------------------

namespace {

constexpr Color DARK_GLASS{0.05, 0.07, 0.1}, DEAD_LAMP{0.12, 0.12, 0.12}, READY{0.1, 1.0, 0.3};

Shared<Material> plain(Color color, float roughness, float metallic = 0)
{
    auto material = share<Material>();
    material->albedo = color;
    material->roughness = roughness;
    material->metallic = metallic;
    return material;
}

Shared<Material> lit(bool is_lit, Color color, float energy, Color unlit, float roughness)
{
    Shared<Material> material = plain(is_lit ? color : unlit, roughness);
    material->emission = is_lit ? color : BLACK;
    material->emission_energy = energy;
    return material;
}

class HoloBox : public Node3D {
public:
    HoloBox(const HoloGenerator& generator, Color color) : Node3D("HoloBox"), _generator(generator), _color(color) {}

private:
    void ready() override
    {
        const bool is_on = _generator.is_on;
        const auto metal = plain({0.5, 0.52, 0.55}, 0.45f, 0.2f);
        _add(make_box({1.32f, 1.05f, 0.1f}), {0, 0, 0.05f}, plain({0.025, 0.025, 0.025}, 0.95f));
        _add(make_box({1.2f, 0.93f, 0.3f}), {0, 0, 0.25f}, plain({0.11, 0.115, 0.12}, 0.6f));
        _add(make_cylinder(0.27f, 0.27f, 0.1f, 24), {0, 0.08f, 0.43f}, metal, true);
        _add(make_cylinder(0.2f, 0.2f, 0.06f, 24), {0, 0.08f, 0.47f},
            lit(is_on, _color.mixed(WHITE, 0.55), 2.5f, DARK_GLASS, 0.2f), true);
        for (float x : {-0.42f, -0.3f, 0.3f, 0.42f})
            _add(make_box({0.05f, 0.22f, 0.06f}), {x, -0.3f, 0.42f}, metal);
        _add(make_sphere(0.035f, 8, 4), {-0.47f, 0.36f, 0.41f}, lit(is_on, READY, 3, DEAD_LAMP, 0.5f));
        _add(make_sphere(0.035f, 8, 4), {-0.36f, 0.36f, 0.41f}, lit(is_on, _color, 3, DEAD_LAMP, 0.5f));
        if (::shocks(ItemCatalog::of(*this).type(_generator.item)))
            _add(make_torus(0.06f, 0.1f), {0.42f, 0.3f, 0.41f}, lit(is_on, _color, 2, _color.darkened(0.55), 0.5f),
                true);
    }
    void _add(Surface shape, Vector3 place, const Shared<Material>& material, bool faces_ahead = false)
    {
        MeshInstance& part = add<MeshInstance>("Teil", share<Mesh>(std::move(shape)));
        part.position = place;
        part.rotation.x = faces_ahead ? static_cast<float>(PI / 2) : 0;
        part.material = material;
        part.shadow = Visual::NONE;
    }

    const HoloGenerator _generator;
    const Color _color;
};

} // namespace

Owned<Node3D> HoloGenerator::build_box(Color team_color) const { return make<HoloBox>(*this, team_color); }

// --- Its effect --------------------------------------------------------------------------------

bool HoloGenerator::shocks(const Node& anywhere) const
{
    const ItemCatalog& items = ItemCatalog::of(anywhere);
    return is_on && ::shocks(items.type(item)) && items.works_here(items.type(item));
}

void HoloGenerator::follow_shot(Node& world, Vector3 from, Vector3 to, Color color)
{
    const float distance = from.distance(to);
    if (!world.has_display() || distance <= 0.01f)
        return;
    Node3D& ball = world.adopt(ShockEffects::build_ball(color, false, BALL_SIZE));
    PointLight& light = *ball.find<PointLight>();
    if (world.count(LIT_BALLS) < MOST_LIT_BALLS && world.tree().keep<RenderSettings>().quality != RenderSettings::LOW) {
        light.join(LIT_BALLS);
        light.energy = 2;
        light.range = 6;
    } else {
        light.remove();
    }
    ball.position = from;
    ball.tween(distance / BALL_SPEED, [&ball, from, to](double share) {
        ball.position = mix(from, to, static_cast<float>(share));
        if (share == 1)
            ball.remove();
    });
}
