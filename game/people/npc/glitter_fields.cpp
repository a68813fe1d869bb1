#include "game/people/npc/glitter_fields.h"

#include "base/color_text.h"
#include "base/hash.h"
#include "base/random.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_steps.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_world.h"
#include "render/mesh_instance.h"

#include <cmath>
#include <set>

namespace {

constexpr double UPDATE_SECONDS = 0.5;
constexpr double AREA_PER_DENSITY = 10; // square metres
constexpr int FEWEST = 10, MOST = 600;

// numbers.x: a value of its own for each sparkle.
const SurfaceHook SPARKLE{"glitter", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float q = numbers.x, t = seconds();
    world.y += 0.12 * sin(t * (0.6 + q) + 40.0 * q);
    world.x += 0.1 * sin(0.4 * t + 17.0 * q);
})",
    R"(
uniform vec4 dark, twinkles; // shares
void surface(inout Surface s)
{
    float q = v_numbers.x, t = seconds();
    vec2 way = abs(v_texture - 0.5);
    float dot_shape = 1.0 - smoothstep(0.0, 1.0, 2.0 * length(way));
    vec2 across = 1.0 - smoothstep(0.0, 0.08, way), along = 1.0 - smoothstep(0.0, 0.5, way);
    float star = max(across.x * along.y, across.y * along.x);
    float twinkle = 0.5 + 0.5 * sin(t * (2.0 + 3.0 * q) + 60.0 * q);
    float level = mix(0.85, 1.0 + 0.8 * twinkles.x * (2.0 * twinkle - 1.0), dark.x);
    vec3 color = mix(s.albedo, vec3(1.0), 0.7 * dot_shape * dot_shape);
    s.albedo = color;
    s.emission = color * (0.6 * dark.x);
    s.alpha = clamp(min(dot_shape * dot_shape + star, 1.0) * level, 0.0, 1.0);
})"};

float radius_of(const Record& field) { return static_cast<float>(std::max(field.number("radius", 5), 0.5)); }

Vector3 ground_below(const Node& world, Vector3 from, float depth, float otherwise)
{
    const RayHit hit = physics(world).ray(from, from - UP * depth, WORLD);
    return {from.x, hit ? hit.point.y : otherwise, from.z};
}

} // namespace

int GlitterFields::sparkles_of(const Record& field)
{
    const double radius = radius_of(field);
    return static_cast<int>(clamp(
        nearest(PI * radius * radius / AREA_PER_DENSITY * field.number("dichte", 8)), double(FEWEST), double(MOST)));
}

void GlitterFields::ready()
{
    map_object_list(*this).changed.connect(*this, [this] {
        remove_children();
        _shown.clear();
    });
    call_every(UPDATE_SECONDS, [this] { _refresh(); });
}

void GlitterFields::frame(double)
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    const double night = day ? day->darkness_now() : 0;
    for (const auto& [id, field] : _shown)
        if (field)
            field->material->set("dark", static_cast<float>(night));
}

void GlitterFields::_refresh()
{
    std::set<std::string> wanted;
    if (const QuestManager* quests = world_of(*this).part<QuestManager>())
        for (const QuestDefinition* quest : quests->all_in({QuestState::ACTIVE}))
            if (const QuestStep* step = quests->current_step(*quest); step && !step->glitter.empty())
                wanted.insert(step->glitter);
    std::erase_if(_shown, [&](const auto& entry) {
        const bool is_over = !wanted.contains(entry.first);
        if (is_over && entry.second)
            entry.second->remove();
        return is_over;
    });
    for (const std::string& id : wanted) {
        const Record* field = nullptr; // of two equal ones the later counts
        for (const Record& object : map_objects(*this))
            if (object.text("type") == "glitter" && object.text("id") == id)
                field = &object;
        if (field && !_shown.contains(id))
            _shown[id] = _build(*field);
    }
}

InstancedMesh& GlitterFields::_build(const Record& field)
{
    const float radius = radius_of(field), height = static_cast<float>(field.number("hoehe", 1));
    const auto size = static_cast<float>(field.number("groesse", 0.15));
    Vector3 centre{static_cast<float>(field.number("x")), 300, static_cast<float>(field.number("z"))};
    centre = ground_below(*this, centre, 400, GROUND_Y);

    Random random(text_hash(field.text("id"))); // the same every time
    std::vector<InstancedMesh::Instance> sparkles;
    for (int i = sparkles_of(field); i > 0; --i) {
        const double angle = random.real(0, TAU), away = radius * std::sqrt(random.share());
        const Vector3 above = centre + Vector3{float(std::cos(angle) * away), 4, float(std::sin(angle) * away)};
        const auto own = static_cast<float>(random.share());
        const float edge = size * (0.7f + 0.6f * own);
        const Vector3 place = ground_below(*this, above, 400, centre.y) + UP * (height + float(random.real(-0.5, 0.5)));
        sparkles.push_back({Transform::of(place, {}, {edge, edge, edge}), WHITE, {own}});
    }

    auto glitter = share<Material>();
    glitter->albedo = color_of(field.text("farbe"), hex(0xffd84a));
    glitter->hook = &SPARKLE;
    glitter->set("twinkles", static_cast<float>(clamp(field.number("funkeln", 0.5), 0.0, 1.0)));
    glitter->blend = Material::ALPHA;
    glitter->sides = Material::BOTH;
    glitter->facing = Material::TO_CAMERA;
    glitter->is_unshaded = true;
    InstancedMesh& mesh = add<InstancedMesh>(field.text("id"), share<Mesh>(make_plate(1, 1)));
    mesh.set(std::move(sparkles));
    mesh.material = glitter;
    mesh.shadow = Visual::NONE;
    mesh.to = static_cast<float>(field.number("sichtweite", 150)) + radius;
    mesh.extent.add(centre - Vector3{radius, 5, radius});
    mesh.extent.add(centre + Vector3{radius, 15, radius});
    return mesh;
}
