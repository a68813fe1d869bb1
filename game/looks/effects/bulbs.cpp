#include "game/looks/effects/bulbs.h"

#include "math/scalar.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>

namespace {

// The vertex colour holds when a bulb twinkles and how wide its halo is. Far away the glass keeps the width of a pixel,
// or the chains would flicker at every step.
constexpr const char* PLATE = R"(
uniform vec4 plate; // width and height as shares of the halo, least size a metre away
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec2 size = max(a_color.g * plate.xy, vec2(plate.z * distance(world, camera.xyz)));
    vec2 corner = (a_texture - 0.5) * size;
    world += normalize(camera.xyz - world) * (0.2 * a_color.g); // before its cable
    world += camera_right.xyz * corner.x - camera_up.xyz * corner.y;
})";

const SurfaceHook GLASS{"bulb_glass", PLATE, R"(
uniform vec4 shine;
void surface(inout Surface s)
{
    float phase = 6.2832 * v_color.r, time = seconds();
    float level = shine.w * mix(1.0, 0.78 + 0.22 * sin(2.1 * time + phase) * sin(1.3 * time + 2.3 * phase), shine.z);
    // Unlit it is a ball of glass that mirrors the sky: else black discs hang before the eye by day.
    vec2 side = 2.0 * v_texture - 1.0;
    float up = 0.5 - 0.5 * side.y, spark = smoothstep(0.35, 0.0, distance(side, vec2(-0.3, -0.35)));
    vec3 glass = mix(vec3(0.3, 0.25, 0.18), vec3(0.72, 0.72, 0.68), up * up) + 0.3 * spark;
    s.albedo = to_linear(mix(glass, vec3(1.0, 0.86, 0.55) * level, shine.x));
#ifndef DIRECT // there more light would only be whiter
    s.emission = vec3(1.0, 0.55, 0.18) * (1.5 * level * shine.x * shine.y);
#endif
    s.alpha = 1.0 - distance(v_texture, vec2(0.5));
})"};

const SurfaceHook HALO{"bulb_halo", PLATE, R"(
uniform vec4 shine;
uniform vec4 halo;     // its light
uniform vec4 strength; // by day and by night
void surface(inout Surface s)
{
    float phase = 6.2832 * v_color.r, time = seconds();
    float level = shine.w * mix(1.0, 0.7 + 0.3 * sin(2.1 * time + phase) * sin(1.3 * time + 2.3 * phase), shine.z);
    float way = min(2.0 * distance(v_texture, vec2(0.5)), 1.0);
    s.albedo = halo.rgb;
    s.alpha = pow(1.0 - way, 2.2) * mix(strength.x, strength.y, shine.y) * level * shine.x;
})"};

const SurfaceHook CABLE{"bulb_cable", R"(
uniform vec4 cable; // its width
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec3 to_eye = camera.xyz - world;
    float width = max(cable.x, 0.0007 * length(to_eye));
    world += normalize(cross(a_normal.xyz, to_eye) + vec3(1e-6)) * ((a_texture.x - 0.5) * width);
})",
    ""};

} // namespace

Bulbs::Bulbs(Color cable, const Halo& halo, float cable_width)
{
    for (const auto& material : {_glass, _halo, _cable}) {
        material->is_unshaded = true;
        material->receives_shadows = false;
        material->sides = Material::BOTH;
        material->uses_vertex_colors = false;
    }
    _glass->hook = &GLASS;
    _glass->blend = Material::CUT_OUT;
    _glass->set("plate", 0.27f, 0.3f, 0.0016f);
    _halo->hook = &HALO;
    _halo->blend = Material::ADD;
    _halo->set("plate", 1, 1);
    _halo->set("strength", halo.by_day, halo.by_night);
    _halo->set("halo", halo.color.r, halo.color.g, halo.color.b);
    _cable->hook = &CABLE;
    _cable->albedo = cable;
    _cable->set("cable", cable_width);
    shine(false, 0, false);
}

void Bulbs::shine(bool is_lit, double night, bool twinkles, double level)
{
    for (const auto& material : {_glass, _halo})
        material->set("shine", is_lit, static_cast<float>(night), twinkles, static_cast<float>(level));
}

Garland::Garland(const Bulbs& look, Reach reach) : Node3D("Girlande")
{
    _add("Kabel", _cables, look._cable, reach.cable);
    _add("Birnen", _bulbs, look._glass, reach.glass);
    _add("Schein", _bulbs, look._halo, reach.halo);
}

void Garland::_add(const char* name, const Shared<Mesh>& mesh, const Shared<Material>& material, float reach)
{
    MeshInstance& node = add<MeshInstance>(name, mesh);
    node.material = material;
    node.shadow = Visual::NONE;
    node.to = reach;
    node.fade = reach * 0.1f;
}

void Garland::hang(const std::vector<Bulb>& bulbs, const std::vector<Cable>& cables, bool swings)
{
    Surface plates, bands;
    double phase = 0; // by the golden angle, so that neighbours never twinkle together
    for (const Bulb& bulb : bulbs) {
        plates.add_quad(bulb.place, bulb.place, bulb.place, bulb.place, {phase, bulb.halo, 0});
        phase = std::fmod(phase + 0.381966, 1.0);
    }
    std::fill(plates.normals.begin(), plates.normals.end(), UP);
    for (const Cable& cable : cables) {
        bands.add_quad(cable.from, cable.to, cable.to, cable.from);
        std::fill(bands.normals.end() - 4, bands.normals.end(), normalized(cable.to - cable.from));
    }
    _bulbs->surfaces.assign(1, std::move(plates));
    _cables->surfaces.assign(1, std::move(bands));
    for (Mesh* mesh : {_bulbs.get(), _cables.get()}) {
        mesh->changed();
        if (!swings)
            mesh->pack();
    }
}
