#include "game/play/weapons/smoke_grenade.h"

#include "base/random.h"
#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/looks/effects/effect_kit.h"
#include "game/play/combat/world_effects.h"
#include "game/play/items/item_catalog.h"
#include "gui/layer.h"
#include "gui/picture.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/synchronizer.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <utility>

namespace {

constexpr double BLOCK_DENSITY = 0.35;
constexpr double LAST_PUFFS = 3; // seconds before the end
constexpr int PARTICLES = 260;
constexpr float PUFF_SIZE = 8;
constexpr double MOST_SPIN = 0.5; // radians a metre

// Dense in the middle, transparent at the rim, so that the ball doesn't look like one.
const SurfaceHook CORE{"smoke_core", "", R"(
void surface(inout Surface s)
{
    float facing = abs(dot(normalize(v_normal), normalize(camera.xyz - v_place)));
    s.alpha *= 0.95 * smoothstep(0.0, 0.55, facing);
    s.normal = normalize(vec3(0.0, 0.9, 0.0) - camera_forward.xyz); // lit as the puffs are
    s.albedo *= 0.85;
})"};

} // namespace

double SmokeCloud::radius(double age) const
{
    if (age < 0)
        return 0;
    const double missing = 1 - std::min(age / spread_time, 1.0);
    return 1.5 + (full_radius - 1.5) * (1 - missing * missing);
}

double SmokeCloud::density(double age) const
{
    return age < 0 ? 0 : std::clamp((smoke_time - age) / fade_time, 0.0, 1.0);
}

bool SmokeCloud::blocks(double age, Vector3 centre, Vector3 from, Vector3 to) const
{
    if (density(age) < BLOCK_DENSITY)
        return false;
    const Vector3 way = to - from;
    const float share = dot(centre - from, way) / std::max(dot(way, way), 0.0001f);
    return centre.distance(from + way * std::clamp(share, 0.0f, 1.0f)) < 0.85 * radius(age);
}

const Fields<SmokeGrenade::Smoke> SmokeGrenade::Smoke::FIELDS{
    COMPARED, {{":position", &Smoke::position}, {":smoke_age", &Smoke::age}}};

SmokeGrenade::SmokeGrenade(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , team(record.whole("tm", -1))
    , _thrown{{.velocity = record.vector("v"), .mask = WORLD}}
{
    join(SMOKE_GRENADES);
    sync(_smoke, Smoke::FIELDS, {.mode = ALWAYS}, [this](const Smoke&) {
        if (!is_server())
            position = _smoke.position;
    });
}

void SmokeGrenade::ready()
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    const auto tune = [&items](double& value, double ItemType::*field) { value = items.tuned("rauch", field, value); };
    tune(_cloud.smoke_time, &ItemType::duration);
    tune(_cloud.full_radius, &ItemType::smoke_radius);
    tune(_cloud.spread_time, &ItemType::spread_time);
    tune(_cloud.fade_time, &ItemType::thin_out_time);
    _thrown.ball.position = _smoke.position = position;
    if (has_display())
        _build_look();
}

bool SmokeGrenade::blocks_sight(const Node& anywhere, Vector3 from, Vector3 to)
{
    for (const SmokeGrenade& smoke : anywhere.all(SMOKE_GRENADES))
        if (smoke._cloud.blocks(smoke._smoke.age, smoke.position, from, to))
            return true;
    return false;
}

void SmokeGrenade::step(double seconds)
{
    if (!is_server())
        return;
    const bool goes_off = _thrown.fly(physics(*this), seconds);
    position = _smoke.position = _thrown.ball.position;
    if (goes_off) {
        _smoke.age = 0;
        world_of(*this).part<WorldEffects>()->server_sound("smoke_hiss", position, 40);
    } else if (_smoke.age >= 0 && (_smoke.age += static_cast<float>(seconds)) >= _cloud.smoke_time) {
        remove();
    }
}

// --- What one sees ------------------------------------------------------------------------------

void SmokeGrenade::_build_look()
{
    const Color paint = team < 0 ? WHITE : Teams::color(team);
    const Color smoke = team < 0 ? Color{0.8, 0.8, 0.8} : paint.mixed({0.85, 0.85, 0.85}, 0.25);

    _can = &add<MeshInstance>("Dose", share<Mesh>(make_cylinder(0.05f, 0.05f, 0.16f, 12)));
    _can->material = share<Material>();
    _can->material->albedo = paint;
    _can->material->roughness = 0.5f;
    MeshInstance& cap = _can->add<MeshInstance>("Deckel", share<Mesh>(make_cylinder(0.035f, 0.035f, 0.04f, 12)));
    cap.position.y = 0.1f;
    cap.material = share<Material>();
    cap.material->albedo = {0.4, 0.42, 0.44};
    cap.material->metallic = 0.7f;
    Random random;
    for (float* axis : {&_spin.x, &_spin.y, &_spin.z})
        *axis = static_cast<float>(random.real(-MOST_SPIN, MOST_SPIN));
    _was_at = position;

    _puffs = &add<Particles>("Schwaden", PARTICLES, 9);
    EffectKit::smoke_from(*this, *_puffs);
    _puffs->tint = smoke;
    _puffs->first_colors = {WHITE, WHITE.darkened(0.08), WHITE.darkened(0.16)}; // or it looks flat
    _puffs->shadow = Visual::NONE;
    _puffs->emits = false;
    _puffs->spread = static_cast<float>(PI);
    _puffs->speed = {0.2f, 1};
    _puffs->acceleration = {0, 0.12f, 0};
    _puffs->damping = {0.2f, 0.4f};
    _puffs->plate = {1, 1};
    _puffs->size = {5, PUFF_SIZE};
    _puffs->size_over_life = {{{0, 0.45f}, {1, 1}}};
    _puffs->color_over_life
        = {{{0, WHITE.alpha(0)}, {0.12f, WHITE.alpha(0.9)}, {0.75f, WHITE.alpha(0.8)}, {1, WHITE.alpha(0)}}};

    auto dense = share<Material>();
    dense->blend = Material::ALPHA;
    dense->receives_shadows = false;
    dense->hook = &CORE;
    dense->switches = "ROUND_PLATE=1.0";
    _core = &add<MeshInstance>("Kern", share<Mesh>(make_sphere(1)));
    _core->material = dense;
    _core->tint = smoke;
    _core->shadow = Visual::NONE;
    _core->is_shown = false;

    tree().keep<HiddenSigns>().is_hidden = [&root = tree().root()](Vector3 eye, Vector3 sign) {
        for (const SmokeGrenade& cloud : root.all(SMOKE_GRENADES))
            if (!cloud.is_seen_through && cloud._cloud.blocks(cloud._smoke.age, cloud.position, eye, sign))
                return true;
        return false;
    };
    _tint = &add<Layer>(0, "Rauch").add<Tint>(smoke.darkened(0.15));
    _tint->fill().opacity(0).visible(false);
}

// Turned by its way, it needs no word of when it lands; once it smokes it lies on its side.
void SmokeGrenade::_tumble(double seconds)
{
    Vector3& turn = _can->rotation;
    turn = turn + _spin * position.distance(std::exchange(_was_at, position));
    if (_smoke.age < 0)
        return;
    const auto settle = [&](float& angle, double rest) {
        const double wanted = rest + PI * nearest((angle - rest) / PI);
        angle += static_cast<float>((wanted - angle) * std::min(8 * seconds, 1.0));
    };
    settle(turn.x, PI / 2);
    settle(turn.z, 0);
}

void SmokeGrenade::frame(double seconds)
{
    if (!_puffs)
        return;
    _tumble(seconds);
    const float radius = static_cast<float>(_cloud.radius(_smoke.age));
    const double density = _cloud.density(_smoke.age);
    _puffs->emits = _smoke.age >= 0 && _smoke.age < _cloud.smoke_time - LAST_PUFFS;
    _puffs->position.y = radius * 0.3f;
    _puffs->from = {.shape = Particles::SPHERE, .half = Vector3{1, 1, 1} * (radius * 0.85f)};
    _puffs->is_shown = !is_seen_through;
    _puffs->opacity = static_cast<float>(density);
    _core->is_shown = density > 0.02 && !is_seen_through;
    _core->position.y = radius * 0.15f;
    _core->scale = Vector3{0.5f, 0.3f, 0.5f} * radius;
    _core->opacity = static_cast<float>(density);

    const Camera* camera = current_camera(tree());
    const double away = camera ? camera->world_position().distance(position + UP * (radius * 0.3f)) : 1e9;
    if (camera) { // by its middle the core stays behind its puffs, or now the one, now the others would lie on top
        const Vector3 towards_eye = normalized(camera->world_position() - _core->world_position());
        const Vector3 middle = _core->position + towards_eye - _puffs->position;
        _puffs->extent = Box3{middle, middle}.grown(radius + PUFF_SIZE);
    }
    const double inside = radius > 0 ? 1 - smooth_step(0.45 * radius, 0.95 * radius, away) : 0;
    const double covers = 0.93 * inside * density;
    _tint->opacity(covers).visible(covers > 0.01 && !is_seen_through);
}
