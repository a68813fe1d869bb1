#include "game/looks/clothing/holo_generator.h"

#include "base/letters.h"
#include "base/text.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

HoloGenerator HoloGenerator::read(std::string_view badges)
{
    constexpr std::string_view KEY = "holo=";
    for (const std::string& word : split_list(badges, ' ')) {
        if (!word.starts_with(KEY))
            continue;
        if (const std::vector<std::string> parts = split(word.substr(KEY.size()), ':');
            parts.size() == 2 && !parts[0].empty())
            return {parts[0], parts[1] == "1"};
    }
    return {};
}

std::string HoloGenerator::written() const { return item.empty() ? "" : format(" holo=%s:%d", item, int(is_on)); }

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

Shared<Material> lit(bool is_lit, Color color, float energy, Color unlit, float roughness, float metallic = 0)
{
    Shared<Material> material = plain(is_lit ? color : unlit, roughness, metallic);
    material->is_unshaded = is_lit;
    material->emission = is_lit ? color : BLACK;
    material->emission_energy = energy;
    return material;
}

class HoloBox : public Node3D {
public:
    HoloBox(bool is_on, bool shocks, Color color) : Node3D("HoloBox"), _is_on(is_on), _shocks(shocks), _color(color) {}

private:
    void ready() override
    {
        const auto metal = plain({0.5, 0.52, 0.55}, 0.45f, 0.2f);
        _add(make_box({1.32f, 1.05f, 0.1f}), {0, 0, 0.05f}, plain({0.025, 0.025, 0.025}, 0.95f));
        _add(make_box({1.2f, 0.93f, 0.3f}), {0, 0, 0.25f}, plain({0.11, 0.115, 0.12}, 0.6f));
        _add(make_cylinder(0.27f, 0.27f, 0.1f, 24), {0, 0.08f, 0.43f}, metal, true);
        _add(make_cylinder(0.2f, 0.2f, 0.06f, 24), {0, 0.08f, 0.47f},
            lit(_is_on, _color.mixed(WHITE, 0.55), 2.5f, DARK_GLASS, 0.2f), true);
        for (float x : {-0.42f, -0.3f, 0.3f, 0.42f})
            _add(make_box({0.05f, 0.22f, 0.06f}), {x, -0.3f, 0.42f}, metal);
        _add(make_sphere(0.035f, 8, 4), {-0.47f, 0.36f, 0.41f}, lit(_is_on, READY, 3, DEAD_LAMP, 0.5f));
        _add(make_sphere(0.035f, 8, 4), {-0.36f, 0.36f, 0.41f}, lit(_is_on, _color, 3, DEAD_LAMP, 0.5f));
        if (_shocks)
            _add(make_torus(0.06f, 0.1f), {0.42f, 0.3f, 0.41f},
                lit(_is_on, _color, 2, _color.darkened(0.55), 0.5f, 0.2f), true);
    }
    void _add(Surface shape, Vector3 place, const Shared<Material>& material, bool faces_ahead = false)
    {
        MeshInstance& part = add<MeshInstance>("Teil", share<Mesh>(std::move(shape)));
        part.position = place;
        part.rotation.x = faces_ahead ? static_cast<float>(PI / 2) : 0;
        part.material = material;
        part.shadow = Visual::NONE;
    }

    const bool _is_on, _shocks;
    const Color _color;
};

} // namespace

Owned<Node3D> HoloGenerator::build_box(Color team_color, bool shocks) const
{
    return make<HoloBox>(is_on, shocks, team_color);
}
