#include "game/maps/bunker/bunker_materials.h"

#include "game/maps/glowing_surface.h"
#include "models/texture.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <map>

namespace {

// Walls are painted up to the shoulder, with a line above it: each storey and each use of a room in its own colour.
const SurfaceHook PAINTED{"painted", "", R"(
uniform vec4 paint;

void surface(inout Surface s)
{
    float height = fract(v_place.y * 0.25 + 0.0025) * 4.0; // storeys are 4 m high
#if DETAIL > 0 // soft edges; it has peeled, and boots and damp were there
    float edge = 0.004 + fwidth(v_place.y), below = 1.0 - smoothstep(1.3 - edge, 1.3 + edge, height);
    float line = 1.0 - smoothstep(0.03 - edge, 0.03 + edge, abs(height - 1.4));
    vec4 worn = noise(vec2(v_place.x + v_place.z, v_place.y) * 0.23);
    float cover = max(below, line) * (0.8 + 0.2 * smoothstep(0.2, 0.5, worn.y));
    s.albedo *= 0.72 + 0.28 * smoothstep(0.0, 0.35, height + 0.3 * worn.x);
    s.albedo *= mix(vec3(1.0), paint.rgb, cover);
    s.rough = mix(s.rough, 0.55, below);
#else
    s.albedo *= height < 1.3 || abs(height - 1.4) < 0.03 ? paint.rgb : vec3(1.0);
#endif
})"};

struct Row {
    const char* name;
    Color color;
    const char* picture = nullptr;
    float metres = 1;
    float glow = 0;
    Color paint = WHITE;
};
constexpr Color WALL{1.0, 1.0, 0.92}, FLOOR{0.66, 0.62, 0.50}; // of rooms, over any picture
constexpr Row ROWS[] = {
    {"carpet", FLOOR, "bunker/teppich", 1.7f},
    {"ceiling", {0.78, 0.74, 0.62}, "bunker/decke", 3.6f},
    {"concrete", {0.60, 0.59, 0.56}, "beton", 2.4f},
    {"entrance", {0.95, 0.95, 0.95}, "beton", 2.4f},
    {"entrance_floor", {0.71, 0.71, 0.72}, "beton", 1.7f},
    {"floor", {0.58, 0.57, 0.54}, "beton", 1.7f},
    {"neon", WHITE, nullptr, 1, 3},
    {"panel", {1.0, 0.95, 0.82}, nullptr, 1, 2.5f},
    {"panel_off", {0.45, 0.43, 0.38}},
    {"plates", FLOOR, "bunker/blech", 1.6f},
    {"shell_0", {0.72, 0.71, 0.68}, "beton", 2.4f, 0, {0.52, 0.72, 0.56}},
    {"shell_1", {0.72, 0.71, 0.68}, "beton", 2.4f, 0, {0.92, 0.70, 0.36}},
    {"shell_2", {0.72, 0.71, 0.68}, "beton", 2.4f, 0, {0.82, 0.42, 0.34}},
    {"tiles", FLOOR, "bunker/fliesen", 1.2f},
    {"wall", WALL, "bunker/wand", 3},
    {"wall_blue", WALL, "bunker/wand", 3, 0, {0.48, 0.62, 0.76}},
    {"wall_brown", WALL, "bunker/wand", 3, 0, {0.66, 0.53, 0.42}},
    {"wall_mint", WALL, "bunker/wand", 3, 0, {0.56, 0.82, 0.74}},
    {"wall_ochre", WALL, "bunker/wand", 3, 0, {0.86, 0.68, 0.42}},
    {"wall_red", WALL, "bunker/wand", 3, 0, {0.76, 0.46, 0.40}},
    {"wall_yellow", WALL, "bunker/wand", 3, 0, {0.95, 0.86, 0.42}},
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
    if (name == "stripe") {
        material->albedo = SAFE_YELLOW;
        material->emission = SAFE_YELLOW;
        material->emission_energy = 0.35f;
    }
    for (const Row& row : ROWS) {
        if (row.name != name)
            continue;
        material->albedo = row.color;
        material->hook = row.glow > 0 ? &GLOWS : row.paint != WHITE ? &PAINTED : nullptr;
        if (row.glow > 0) {
            material->emission = WHITE;
            material->emission_energy = row.glow;
        }
        if (row.paint != WHITE)
            material->set("paint", row.paint);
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
