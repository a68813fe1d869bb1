#include "game/maps/city/facade_materials.h"

#include "game/maps/city/town_roofs.h"
#include "models/texture.h"
#include "scene/tree.h"

#include <map>
#include <string>

static const char* const FACADE_TEXT =
#include "game/maps/city/facade.glsl"
    ;
static const SurfaceHook FACADE{"facade", FACADE_TEXT, FACADE_TEXT};

static const SurfaceHook ROOF{"roof", "", R"(
void surface(inout Surface s)
{
    vec4 wide = noise(v_place.xz * 0.08), fine = noise(v_place.xz * 0.29);
    s.albedo *= 1.05 + 0.24 * wide.z + 0.20 * fine.x; // the picture is darker than tiles are
    s.albedo *= 1.0 - 0.4 * weather_wet() * (1.0 - weather_snow());
    float patches = wide.x * 0.7 + fine.z * 0.3, flatness = smoothstep(0.45, 0.65, s.normal.y);
    float cover = smoothstep(patches * 0.5, patches * 0.5 + 0.35, weather_snow() * 1.2) * flatness;
    s.rough = mix(0.85, 0.4, weather_wet());
    lay_snow(s, cover);
})"};

namespace {

struct FacadeMaterials {
    std::map<std::string, Shared<Material>, std::less<>> walls;
    Shared<Material> roofs;
};

} // namespace

Shared<Material> facade_material(const Node& node, std::string_view kind)
{
    auto& made = node.tree().keep<FacadeMaterials>().walls;
    if (auto known = made.find(kind); known != made.end())
        return known->second;
    auto material = share<Material>();
    material->name = "Fassade " + std::string(kind);
    material->hook = &FACADE;
    material->switches = kind;
    material->roughness = 0.8f; // below that windows mirror nothing
    std::vector<float> numbers;
    for (const FacadeStyle& style : all_facade_styles())
        numbers.insert(numbers.end(),
            {float(style.window.x), float(style.window.y), float(style.base_height), float(style.boards),
                style.has_bands ? 1.0f : 0.0f, 0, 0, 0, style.base.r, style.base.g, style.base.b, 1});
    material->set("styles", std::move(numbers));
    material->set("season", 1);
    if (kind == "RAILING" || kind == "WOODWORK")
        material->blend = Material::ALPHA;
    if (kind == "RAILING")
        material->sides = Material::BOTH;
    if (kind == "LIGHT_BELOW" || kind == "SHADE_BELOW") {
        material->blend = kind == "LIGHT_BELOW" ? Material::ADD : Material::MULTIPLY;
        material->is_unshaded = true;
        material->receives_shadows = false;
    }
    return made[std::string(kind)] = material;
}

Surface facade_window(const Shared<Material>& opening, Vector2 size, double seed, int number, Color casing)
{
    const auto x = float(size.x / 2), y = float(size.y / 2);
    Surface window;
    window.material = opening;
    window.add_quad({-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}, casing);
    window.texture_places = {{x, -y}, {x, y}, {-x, y}, {-x, -y}};
    window.extra[0].assign(4, {2 * x, 2 * y, float(number), float(seed)});
    window.extra[1].assign(4, {});
    return window;
}

Shared<Material> roof_material(const Node& node)
{
    Shared<Material>& material = node.tree().keep<FacadeMaterials>().roofs;
    if (!material) {
        material = share<Material>();
        material->name = "Dach";
        material->picture = Texture::load("textures/dachpfannen.jpg");
        material->normal_map = Texture::load("textures/dachziegel_n.jpg");
        material->picture_scale = {0.5, 0.5};
        material->hook = &ROOF;
    }
    return material;
}
