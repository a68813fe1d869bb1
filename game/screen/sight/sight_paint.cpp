/*
 * Exchanges the materials of figures for coats whose colours tell the goggles' filter what is
 * warm, cold or glowing. paint walks down a node's tree and notes for each coated part what it
 * wore; restore puts that back and empties the list, so it belongs before the next round of
 * painting. The coats are made once and shared by many parts, while cut-out leaves get copies that
 * are kept for later rounds.
 */
#include "game/screen/sight/sight_paint.h"

#include "game/looks/effects/hp_bar.h"
#include "models/material.h"
#include "render/mesh_instance.h"

namespace {

// Red, green and blue as SightFilter reads them.
const SurfaceHook HOT{"sight_heat", "", R"(
uniform vec4 heat;
void surface(inout Surface s)
{
    float facing = clamp(dot(s.normal, normalize(camera.xyz - v_place)), 0.0, 1.0);
    float skin = 0.07 * sin(19.0 * v_local.y) * sin(23.0 * v_local.x + 17.0 * v_local.z);
    s.albedo = to_linear(vec3(1.0, 0.0, clamp(heat.x * (0.45 + 0.65 * facing) + skin, 0.0, 1.0)));
})"};
// Equal red, green and blue make a dark grey: 0.105 where the surface faces the camera, up to
// 0.205 at its edge.
const SurfaceHook COOL{"sight_cold", "", R"(
void surface(inout Surface s)
{
    float rim = 1.0 - clamp(dot(s.normal, normalize(camera.xyz - v_place)), 0.0, 1.0);
    s.albedo = to_linear(vec3(0.105 + 0.10 * rim * rim * rim));
})"};
// A pixel stays where pattern() is at most the threshold, which grows from 0.07 in the middle to
// 0.45 at the edge. So the outline is denser than the body.
const SurfaceHook SPECKLED{"sight_faint", "", R"(
void surface(inout Surface s)
{
    float rim = 1.0 - clamp(dot(s.normal, normalize(camera.xyz - v_place)), 0.0, 1.0);
    s.albedo = to_linear(vec3(0.7));
    s.alpha = step(pattern(), 0.07 + 0.38 * rim * rim);
})"};
const SurfaceHook BANDS{"sight_glow", "", R"(
void surface(inout Surface s)
{
    float rim = 1.0 - clamp(dot(s.normal, normalize(camera.xyz - v_place)), 0.0, 1.0);
    float band = 0.5 + 0.5 * sin(14.0 * v_place.y - 6.0 * seconds());
    s.albedo = to_linear(vec3(0.0, 1.0, clamp(0.25 + 0.6 * rim * sqrt(rim) + 0.35 * band, 0.0, 1.0)));
})"};

struct Look {
    const SurfaceHook& hook;
    float heat = 0;
};
// In the order of Stuff, which indexes it. A heat of 0 marks a hook that has no such uniform, and
// the constructor then sets none.
const Look LOOKS[SightPaint::STUFFS] = {{HOT, 0.72f}, {HOT, 0.28f}, {COOL}, {SPECKLED}, {BANDS}};

} // namespace

SightPaint::SightPaint()
{
    for (int stuff = 0; stuff < STUFFS; ++stuff) {
        Shared<Material>& material = _materials[stuff] = share<Material>();
        material->hook = &LOOKS[stuff].hook;
        material->is_unshaded = true;
        material->has_fog = false;
        material->uses_vertex_colors = false;
        // The hook of FAINT writes an alpha of 0 or 1, which needs a blend that cuts out.
        if (stuff == FAINT)
            material->blend = Material::CUT_OUT;
        if (LOOKS[stuff].heat > 0)
            material->set("heat", LOOKS[stuff].heat);
    }
}

SightPaint::~SightPaint() = default;

// Leaves are cut out of a picture. Without it a bush would be a heap of boards.
const Shared<Material>& SightPaint::_coat(const Visual& part, Stuff stuff)
{
    const auto* mesh = dynamic_cast<const MeshInstance*>(&part);
    const Shared<Material> own
        = mesh && mesh->mesh && !mesh->mesh->surfaces.empty() ? mesh->shown_material(0) : nullptr;
    if (!own || own->blend != Material::CUT_OUT || !own->picture)
        return _materials[stuff];
    // One copy for each pair of stuff and leaf picture is enough, so repainting does not make new
    // materials again and again.
    for (const Leafy& known : _leafy)
        if (known.stuff == stuff && known.leaves == own->picture)
            return known.coat;
    auto coat = share<Material>(*_materials[stuff]);
    coat->blend = Material::CUT_OUT;
    coat->cut_below = own->cut_below;
    coat->picture = own->picture;
    coat->sides = own->sides;
    _leafy.push_back({stuff, own->picture, coat});
    // The reference lasts only until _leafy grows again; paint therefore takes a copy of the
    // pointer.
    return _leafy.back().coat;
}

void SightPaint::paint(Node& whole, Stuff stuff)
{
    // Leaves out the bar with everything below it, so that it stays readable.
    if (dynamic_cast<HpBar*>(&whole))
        return;
    Visual* part = dynamic_cast<MeshInstance*>(&whole);
    if (part && static_cast<MeshInstance*>(part)->mesh)
        if (const Shared<Material>& own = static_cast<MeshInstance*>(part)->shown_material(0);
            own && own->blend == Material::MULTIPLY) // a shade on the ground
            return;
    if (part || (part = dynamic_cast<InstancedMesh*>(&whole))) {
        const Shared<Material> coat = _coat(*part, stuff);
        // The exchange puts the coat on and yields what the part wore, which restore needs.
        _painted.push_back({part, std::exchange(part->material, coat), coat});
    }
    for (Node& child : whole.children())
        paint(child, stuff);
}

// The coat is shared, so parts that already wear it change without being painted again.
void SightPaint::warm(Stuff stuff, float heat) { _materials[stuff]->set("heat", heat); }

void SightPaint::restore()
{
    // The handle is empty if the part was deleted since it was painted.
    for (const Painted& painted : _painted)
        if (painted.part && painted.part->material == painted.coat) // else it has changed its clothes
            painted.part->material = painted.own;
    _painted.clear();
}
