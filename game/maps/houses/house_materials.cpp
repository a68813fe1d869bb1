#include "game/maps/houses/house_materials.h"

#include "base/color_text.h"
#include "base/text.h"
#include "files/content.h"
#include "game/maps/town/map_materials.h"
#include "models/texture.h"
#include "render/light_list.h"
#include "scene/tree.h"

#include <cstdlib>

namespace {

const SurfaceHook INDOORS{"indoors", "", R"(
uniform vec4 bounced; // what lamps send into every corner; w: the distance where they stop shining

vec3 lamp_light()
{
    float far = smoothstep(bounced.w, bounced.w + 4.0, distance(camera.xyz, v_place));
    return bounced.rgb * (1.0 + 3.5 * far);
}

void surface(inout Surface s)
{
    vec4 uneven = noise(0.45 * (abs(s.normal.y) > 0.5 ? v_place.xz : vec2(v_place.x + v_place.z, v_place.y)));
    s.albedo *= 0.90 + 0.10 * uneven.x + 0.10 * uneven.y; // paint and wood are never quite one colour
    s.sky = min(v_color.a, 0.98);
    s.emission += s.albedo * lamp_light();
    s.alpha = 1.0;
})"};

// The same, laid in squares of a hand's length: each a little different, with grey joints that fade when they get thin.
const SurfaceHook TILED{"tiled", "", R"(
uniform vec4 bounced;

void surface(inout Surface s)
{
    vec3 n = abs(v_local_normal), at = v_local / (n.y > 0.5 ? 0.30 : 0.15);
    vec2 p = n.y > 0.5 ? at.xz : n.x > n.z ? at.zy : at.xy;
    vec2 edge = abs(fract(p) - 0.5), pixel = fwidth(p);
    float wide = n.y > 0.5 ? 0.012 : 0.016, most = max(pixel.x, pixel.y);
    vec2 joint = smoothstep(0.5 - wide - pixel, 0.5 - wide + 0.3 * pixel, edge);
    float own = hash(floor(p)), near = 1.0 - smoothstep(0.15, 0.5, most);
    s.albedo *= 1.0 + (0.07 * own - 0.035) * near;
    s.albedo *= 1.0 - 0.42 * max(joint.x, joint.y) * near - 0.03 * (1.0 - near);
    s.rough = mix(s.rough, 0.9, max(joint.x, joint.y));
    s.sky = min(v_color.a, 0.98);
    s.emission += s.albedo * bounced.rgb * (1.0 + 3.5 * smoothstep(bounced.w, bounced.w + 4.0, distance(camera.xyz, v_place)));
    s.alpha = 1.0;
})"};

const SurfaceHook MODEL_INDOORS{"model_indoors", "", R"(
uniform vec4 bounced;

void surface(inout Surface s)
{
    s.sky = 0.5;
    s.emission += s.albedo * bounced.rgb * 2.0;
})"};

constexpr Color BOUNCED{0.36, 0.31, 0.24};

// Rough from near, and boards above.
const SurfaceHook PLASTER{"plaster", "", R"(
uniform vec4 boards; // their colour, and the height from which on they cover the wall

float grains(vec2 p)
{
    vec2 cell = floor(p), f = fract(p), weight = f * f * (3.0 - 2.0 * f);
    return mix(mix(hash(cell), hash(cell + vec2(1.0, 0.0)), weight.x),
        mix(hash(cell + vec2(0.0, 1.0)), hash(cell + 1.0), weight.x), weight.y);
}

void surface(inout Surface s)
{
    vec3 n = normalize(v_local_normal);
    float along = abs(n.x) > abs(n.z) ? v_local.z : v_local.x;
    if (n.y > 0.5) {
        s.albedo = vec3(0.133, 0.051, 0.033);
        s.rough = 0.9;
        return;
    }
    vec2 p = vec2(along, v_local.y);
    float detail = clamp(1.0 - length(fwidth(p)) * 60.0, 0.0, 1.0);
    if (v_local.y >= boards.w) {
        float across = along / 0.12, own = hash(vec2(floor(across), 3.0));
        float groove = smoothstep(0.0, 0.07, fract(across)) * (1.0 - smoothstep(0.93, 1.0, fract(across)));
        float grain = grains(vec2(fract(across) * 6.0 + floor(across) * 13.0, v_local.y * 1.5));
        s.albedo = boards.rgb * (0.93 + own * 0.1 + (grain - 0.5) * 0.08 * detail);
        s.albedo *= mix(1.0, mix(0.62, 1.0, groove), max(detail, 0.4)) * (v_local.y < boards.w + 0.04 ? 0.7 : 1.0);
        s.rough = 0.75;
        return;
    }
    s.rough = 0.97;
    s.albedo *= seen_by_wall(v_local.y);
    if (detail <= 0.0)
        return;
    float grain = grains(p * 60.0) * 0.6 + grains(p * 140.0) * 0.4, pores = smoothstep(0.72, 0.9, grains(p * 95.0 + 17.0));
    s.albedo *= 1.0 + ((grain - 0.5) * 0.1 - pores * 0.12) * detail;
})"};

const SurfaceHook FAR_PANE{"far_pane", "", R"(
void surface(inout Surface s)
{
    s.albedo = vec3(0.018, 0.022, 0.028);
    s.spec = 0.9;
    s.emission = vec3(0.75, 0.45, 0.20) * (v_color.a * lit_windows());
    s.alpha = 1.0;
})"};

// By day rooms are dark to those who look in from outside: panes face away from the middle of their house.
const SurfaceHook PANE{"pane", "", R"(
void surface(inout Surface s)
{
    float tint = 0.87 * (1.0 - night()) * step(0.0, dot(v_local_normal.xz, v_local.xz)) * float(gl_FrontFacing);
    s.albedo *= 1.0 - tint;
    s.alpha = max(s.alpha, tint);
#if DETAIL == 0 // where nothing else mirrors the sky
    s.emission += 0.13 * tint * mix(sky_top.rgb, sky_horizon.rgb, 0.5);
#endif
})"};

enum Kind { PLAIN, GLASS, GLOWING, LED, TILES };

using Sheen = HouseMaterials::Sheen;
constexpr Sheen PANES{0.05f};

// In alphabetical order.
constexpr struct {
    const char* name;
    Color color;
    Sheen sheen;
    Kind kind = PLAIN;
} ROWS[] = {
    {"bedding", {0.95, 0.95, 0.93}, {0.9f}},
    {"belt", {0.07, 0.07, 0.08}, {0.9f}},
    {"black", {0.05, 0.05, 0.06}, {0.3f}},
    {"boiler_red", {0.7, 0.12, 0.1}, {0.5f}},
    {"cart_red", {0.78, 0.16, 0.14}, {0.5f}},
    {"chrome", {0.82, 0.84, 0.87}, {0.25f, 0.9f}},
    {"concrete", {0.52, 0.52, 0.5}, {0.95f}},
    {"copper", {0.72, 0.42, 0.25}, {0.35f, 0.8f}},
    {"cushion", {0.6, 0.62, 0.65}, {0.9f}},
    {"dark", {0.3, 0.31, 0.32}, {0.4f}},
    {"frame", {0.97, 0.97, 0.96}, {0.5f}},
    {"fridge", {0.9, 0.92, 0.93}, {0.35f}},
    {"gable_glass", {0.5, 0.66, 0.8, 0.28}, PANES, GLASS},
    {"gas", {0.95, 0.78, 0.1}, {0.5f}},
    {"glass", {0.62, 0.74, 0.8, 0.16}, PANES, GLASS},
    {"grey", {0.55, 0.57, 0.6}, {0.8f}},
    {"lamp", {1.0, 0.97, 0.9}, {0.8f}, GLOWING},
    {"led", {1.0, 1.0, 0.97}, {0.9f}, LED},
    {"light_wood", {0.8, 0.68, 0.52}, {0.6f}},
    {"metal", {0.75, 0.76, 0.78}, {0.25f, 0.8f}},
    {"mirror", {0.8, 0.84, 0.88}, {0.05f, 1}},
    {"pegboard", {0.62, 0.48, 0.32}, {0.9f}},
    {"pew", {0.27, 0.13, 0.08}, {0.6f}},
    {"register", {0.12, 0.13, 0.15}, {0.4f}},
    {"screen", {0.35, 0.6, 0.75}, {0.2f}},
    {"shop_glass", {0.55, 0.7, 0.78, 0.3}, PANES, GLASS},
    {"tiles", {0.86, 0.87, 0.88}, {0.35f}, TILES},
    {"wall", {0.95, 0.95, 0.94}, {0.9f}},
    {"white", {0.93, 0.93, 0.92}, {0.5f}},
    {"wire", {0.2, 0.2, 0.2}, {0.6f}},
    {"wood_floor", {0.84, 0.75, 0.6}, {0.6f}},
};

// One for all houses.
struct HouseMaterialStore {
    std::map<const Material*, Shared<Material>> of_models[HouseMaterials::LAMP_KINDS];
    std::map<const Mesh*, Shared<Mesh>> meshes[HouseMaterials::LAMP_KINDS];
    std::map<std::string, Shared<Material>, std::less<>> made[HouseMaterials::LAMP_KINDS];
};

Shared<Material>& store(const Node& node, std::string_view name, HouseMaterials::Lamps lamps = HouseMaterials::OFF)
{
    auto& made = node.tree().keep<HouseMaterialStore>().made[lamps];
    auto found = made.find(name);
    return found != made.end() ? found->second : made[std::string(name)];
}

void go_indoors(Material& material, const SurfaceHook& hook, HouseMaterials::Lamps lamps)
{
    material.hook = &hook;
    const Vector3 light = lamps ? linear(BOUNCED) : Vector3{};
    const float lamps_to = lamps == HouseMaterials::IN_HALL ? -10 : HouseMaterials::LAMPS_TO;
    material.set("bounced", light.x, light.y, light.z, lamps_to);
}

Shared<Material> material_of(const Node& node, Sheen sheen, Kind kind, HouseMaterials::Lamps lamps)
{
    constexpr const char* NAMES[] = {"Innen", "Fensterglas", "Deckenlampe", "Leuchtfeld", "Fliesen"};
    const std::string name = format("%s %.2f %.1f", NAMES[kind], sheen.roughness, sheen.metallic);
    Shared<Material>& material = store(node, name, lamps);
    if (material)
        return material;
    material = share<Material>();
    material->name = name;
    material->roughness = sheen.roughness;
    material->metallic = sheen.metallic;
    if (kind == GLASS) {
        material->blend = Material::ALPHA;
        material->sides = Material::BOTH;
        material->specular = 0.9f;
        material->hook = &PANE;
    } else {
        go_indoors(*material, kind == TILES ? TILED : INDOORS, lamps);
    }
    if (kind == GLOWING) {
        material->emission = {1.0, 0.95, 0.82};
        material->emission_energy = 1.6f;
    }
    if (kind == LED) {
        material->emission = {1.0, 0.98, 0.92};
        material->emission_energy = 2.5f;
    }
    return material;
}

} // namespace

StaticBatch::Look HouseMaterials::find(std::string_view name)
{
    auto known = _found.find(name);
    if (known != _found.end())
        return known->second;
    StaticBatch::Look look;
    if (name.starts_with("tex:"))
        look = texture(name, 0.85f);
    else
        look = plain(paint_of(name, {0.5, 0.5, 0.5}), {0.8f});
    for (const auto& row : ROWS)
        if (row.name == name)
            look = {.material = material_of(_node, row.sheen, row.kind, _lamps), .tint = row.color};
    return _found[std::string(name)] = look;
}

StaticBatch::Look HouseMaterials::plain(Color color, Sheen sheen) const
{
    return {.material = material_of(_node, sheen, PLAIN, _lamps), .tint = color};
}

StaticBatch::Look HouseMaterials::texture(std::string_view text, float roughness) const
{
    Shared<Material>& material = store(_node, format("%s %.2f", std::string(text), roughness), _lamps);
    if (!material) {
        material = _texture(text);
        material->roughness = roughness;
        go_indoors(*material, INDOORS, _lamps);
    }
    return {.material = material};
}

StaticBatch::Look HouseMaterials::floor(std::string_view name)
{
    if (name.starts_with("tex:") || name.starts_with("#"))
        return find(name);
    return find(name == "tiles" || name == "concrete" ? name : "wood_floor");
}

// Pictures lie along the axes of the house, else boards would run askew in every house that isn't built to the compass.
Shared<Material> HouseMaterials::_texture(std::string_view text) const
{
    const std::string path = "textures/" + std::string(text.substr(4, text.find('@') - 4));
    const std::size_t at = text.find('@');
    auto material = share<Material>();
    material->name = text;
    material->roughness = 0.85f;
    material->mapping = Material::FROM_OWN_AXES;
    material->repeats_per_metre = at == text.npos ? 0.3f : float(std::atof(std::string(text.substr(at + 1)).c_str()));
    if (has_content(path))
        material->picture = Texture::load(path);
    else
        warn("Haus-Vorlage: Textur %s fehlt.", path);
    return material;
}

StaticBatch::Look HouseMaterials::facade(std::string_view text)
{
    Shared<Material>& material = store(_node, "Fassade " + std::string(text));
    if (!material) {
        material = _texture(text);
        material->hook = &OPEN_AIR;
    }
    return {.material = material};
}

StaticBatch::Look HouseMaterials::picture(const std::string& file, float roughness)
{
    Shared<Material>& material = store(_node, "pic:" + file, _lamps);
    if (!material) {
        const std::string path = "textures/" + file;
        material = share<Material>();
        material->name = file;
        material->roughness = roughness;
        go_indoors(*material, INDOORS, _lamps);
        if (has_content(path))
            material->picture = Texture::load(path);
        else
            warn("Haus-Vorlage: Bild %s fehlt.", path);
    }
    return {.material = material};
}

Shared<Mesh> HouseMaterials::indoors(const Shared<Mesh>& of_model)
{
    HouseMaterialStore& store = _node.tree().keep<HouseMaterialStore>();
    Shared<Mesh>& mesh = store.meshes[_lamps][of_model.get()];
    if (mesh)
        return mesh;
    mesh = share<Mesh>(*of_model);
    for (Surface& surface : mesh->surfaces) {
        Shared<Material>& material = store.of_models[_lamps][surface.material.get()];
        if (!material) {
            material = surface.material ? share<Material>(*surface.material) : share<Material>();
            if (!material->hook || material->hook == &OPEN_AIR) // others of them may stand in the street
                go_indoors(*material, MODEL_INDOORS, _lamps);
        }
        surface.material = material;
    }
    for (Mesh::Far& far : mesh->far_versions)
        far.mesh = indoors(far.mesh);
    return mesh;
}

Shared<Material> HouseMaterials::outdoors(Color color, float roughness)
{
    auto material = share<Material>();
    material->albedo = color;
    material->roughness = roughness;
    return material;
}

Shared<Material> HouseMaterials::changing(Color color, float roughness)
{
    const Shared<Material> material = outdoors(color, roughness);
    go_indoors(*material, INDOORS, HouseMaterials::OFF);
    return material;
}

StaticBatch::Look HouseMaterials::plaster(Color color, double top)
{
    const std::string name = format("Putz bis %.2f m", top);
    Shared<Material>& material = store(_node, name);
    if (!material) {
        const Vector3 boards = linear(Color{0.43, 0.54, 0.45});
        material = share<Material>();
        material->name = name;
        material->hook = &PLASTER;
        material->set("boards", boards.x, boards.y, boards.z, float(top));
    }
    return {.material = material, .tint = color};
}

StaticBatch::Look HouseMaterials::far_pane(bool is_lit, float from) const
{
    Shared<Material>& material = store(_node, "Fenster von fern");
    if (!material) {
        material = share<Material>();
        material->name = "Fenster von fern";
        material->roughness = 0.08f;
        material->hook = &FAR_PANE;
    }
    return {.material = material, .tint = {1, 1, 1, is_lit ? 1.0 : 0.0}, .shadow = Visual::NONE, .from = from};
}
