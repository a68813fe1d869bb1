#include "game/looks/clothing/cloth.h"

#include "files/content.h"
#include "math/scalar.h"
#include "models/texture.h"

#include <map>
#include <tuple>

struct Cloth {
    Color color; // what the pattern looks like from far away
    const char* texture;
    Color pouches;
};
static constexpr Cloth CLOTHS[] = {
    {{0.26, 0.26, 0.29}, nullptr, {0.12, 0.12, 0.13}},
    {{0.62, 0.52, 0.36}, nullptr, {0.5, 0.41, 0.28}},
    {{0.30, 0.31, 0.20}, "characters/rig/tarn_woodland.png", {0.26, 0.3, 0.17}},
    {{0.31, 0.33, 0.22}, "characters/rig/tarn_flecktarn.png", {0.25, 0.28, 0.22}},
};
static constexpr Color MISSING_PATTERN{0.27, 0.31, 0.17};

static const Cloth& cloth_of(int cloth) { return CLOTHS[clamp(cloth, 0, 3)]; }
Color cloth_color(int cloth) { return cloth_of(cloth).color; }
Color pouch_color(int cloth) { return cloth_of(cloth).pouches; }

Shared<Material> cloth_material(int cloth, float repeats_per_metre, bool has_two_sides)
{
    static std::map<std::tuple<int, float, bool>, Shared<Material>> materials;
    Shared<Material>& material = materials[{clamp(cloth, 0, 3), repeats_per_metre, has_two_sides}];
    if (material)
        return material;
    const Cloth& row = cloth_of(cloth);
    material = share<Material>();
    material->roughness = 0.9f;
    material->albedo = row.color;
    material->sides = has_two_sides ? Material::BOTH : Material::FRONT;
    if (row.texture) {
        const bool is_there = has_content(row.texture);
        material->albedo = is_there ? WHITE : MISSING_PATTERN;
        if (is_there)
            material->picture = Texture::load(row.texture);
        material->mapping = Material::FROM_OWN_AXES;
        material->repeats_per_metre = repeats_per_metre;
    }
    return material;
}

static const SurfaceHook SEWN{"sewn", "", R"(
uniform sampler2D t_shade;
void surface(inout Surface s) { s.albedo *= to_linear(texture(t_shade, v_texture).rgb); }
)"};

Shared<Material> sewn_material(int cloth, bool is_male, bool is_vest)
{
    static Shared<Material> materials[4][2][2];
    Shared<Material>& material = materials[clamp(cloth, 0, 3)][is_male][is_vest];
    if (material)
        return material;
    material = share<Material>(*cloth_material(cloth));
    const std::string picture = std::string(is_male ? "velmo/superhero_male/" : "velmo/superhero_female/")
        + (is_vest ? "T_Weste" : "T_Uniform");
    if (has_content(picture + ".webp") && has_content(picture + "_n.webp")) {
        material->hook = &SEWN;
        material->set("t_shade", Texture::load(picture + ".webp"));
        material->normal_map = Texture::load(picture + "_n.webp");
    }
    return material;
}

Shared<Material> plain_material(float roughness, bool has_two_sides)
{
    static std::map<std::pair<float, bool>, Shared<Material>> materials;
    Shared<Material>& material = materials[{roughness, has_two_sides}];
    if (!material) {
        material = share<Material>();
        material->roughness = roughness;
        material->sides = has_two_sides ? Material::BOTH : Material::FRONT;
    }
    return material;
}

Shared<Material> many_things_material()
{
    static const Shared<Material> material = [] {
        auto things = share<Material>();
        things->roughness_in_alpha = true;
        return things;
    }();
    return material;
}

Shared<Material> linen_material()
{
    static const Shared<Material> material = [] {
        constexpr const char* LINEN = "characters/rig/leinen.png";
        auto linen = share<Material>(*plain_material(0.92f, true));
        if (has_content(LINEN)) {
            linen->picture = Texture::load(LINEN);
            linen->mapping = Material::FROM_OWN_AXES;
            linen->repeats_per_metre = 1.8f;
        }
        return linen;
    }();
    return material;
}

Shared<Material> lens_material(int goggles)
{
    static constexpr struct {
        Color color;
        float roughness;
    } LENSES[] = {{{0.8, 0.86, 0.9, 0.16}, 0.08f}, {{1, 0.82, 0.05, 0.5}, 0.08f}, {{0.8, 0.86, 0.9, 0.12}, 0.05f},
        {{1, 0.85, 0.12, 0.38}, 0.05f}};
    static Shared<Material> materials[4];
    const int lens = clamp(goggles, 0, 3);
    if (!materials[lens]) {
        materials[lens] = share<Material>();
        materials[lens]->albedo = LENSES[lens].color;
        materials[lens]->roughness = LENSES[lens].roughness;
        materials[lens]->specular = 1;
        materials[lens]->blend = Material::ALPHA;
        materials[lens]->sides = Material::BOTH;
        materials[lens]->order = -1; // below smoke; a face is always behind
    }
    return materials[lens];
}
