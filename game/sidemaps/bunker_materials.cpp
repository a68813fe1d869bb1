#include "game/sidemaps/bunker_materials.h"

#include "models/texture.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <map>

namespace {

const SurfaceHook GLOWS{"glows", "", R"(
void surface(inout Surface s)
{
    s.emission = s.albedo * 2.5;
    s.albedo = vec3(0.0);
})"};

struct Row {
    const char* name;
    Color color;
    const char* picture = nullptr;
    float metres = 1;
    bool glows = false;
};
constexpr Row ROWS[] = {
    {"ceiling", {0.70, 0.67, 0.60}, "beton", 3.6f},
    {"concrete", {0.60, 0.59, 0.56}, "beton", 2.4f},
    {"floor", {0.58, 0.57, 0.54}, "beton", 1.7f},
    {"neon", WHITE, nullptr, 1, true},
    {"panel", {1.0, 0.96, 0.84}, nullptr, 1, true},
    {"panel_off", {0.45, 0.43, 0.38}},
    {"wall", {0.86, 0.84, 0.72}, "putz", 3},
};

struct Materials {
    std::map<std::string, Shared<Material>, std::less<>> made;
};

Shared<Material> make_material(std::string_view name, bool has_display)
{
    auto material = share<Material>();
    material->name = name;
    material->roughness = 0.9f;
    if (name == "corner") {
        material->blend = Material::ALPHA;
        material->is_unshaded = true;
        material->sides = Material::BOTH;
    }
    for (const Row& row : ROWS) {
        if (row.name != name)
            continue;
        material->albedo = row.color;
        material->hook = row.glows ? &GLOWS : nullptr;
        if (row.picture && has_display) {
            std::string file = std::string("textures/") + row.picture;
            material->picture = Texture::load(file + ".jpg");
            material->normal_map = Texture::load(file + "_n.jpg");
            material->mapping = Material::FROM_WORLD_AXES;
            material->repeats_per_metre = 1 / row.metres;
        }
    }
    return material;
}

} // namespace

const Shared<Material>& bunker_material(const Node& node, std::string_view name)
{
    auto& made = node.tree().keep<Materials>().made;
    auto found = made.find(name);
    return found != made.end() ? found->second
                               : made.emplace(std::string(name), make_material(name, node.has_display())).first->second;
}
