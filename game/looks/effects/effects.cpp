#include "game/looks/effects/effects.h"

#include "base/random.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/looks/effects/bb_flight.h"
#include "game/looks/effects/bouncing_bbs.h"
#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/lying_bbs.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_world.h"
#include "render/light.h"
#include "render/particles.h"
#include "scene/tree.h"

namespace {

// Metres, seconds.
constexpr double FLASH_DIAMETER = 0.26, FLASH_DIAMETER_OWN = 0.1, FLASH_TIME = 0.07;
constexpr int BOUNCE_ACTIVE_MAX = 16;
constexpr double BOUNCE_LIFE = 13, BOUNCE_SPEED_MIN = 8, BOUNCE_SPEED_MAX = 22, BOUNCE_JITTER = 0.35;
constexpr int GRENADE_BBS = 100, GRENADE_BBS_LOW = 30;
constexpr double GRENADE_BB_LIFE = 14, GRENADE_BB_SPEED_MIN = 6, GRENADE_BB_SPEED_MAX = 18;

bool is_low(const Node& node)
{
    return node.tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
}

Vector3 any_direction(Random& random)
{
    return normalized(Vector3{float(random.normal()), float(random.normal()), float(random.normal())});
}

MeshInstance& add_part(Node& parent, const char* name, const Shared<Mesh>& mesh, const Shared<Material>& material,
    Color color, Vector3 place, Vector3 scale)
{
    auto part = make<MeshInstance>(name, mesh);
    part->material = material;
    part->tint = color;
    part->shadow = Visual::NONE;
    part->position = place;
    part->scale = scale;
    return parent.adopt(std::move(part));
}

Vector3 cube(double size)
{
    const float side = static_cast<float>(size);
    return {side, side, side};
}

void muzzle_flash(Node& parent, const Effects::BbShot& shot)
{
    EffectKit& kit = parent.tree().keep<EffectKit>();
    const double size = shot.is_own ? FLASH_DIAMETER_OWN : FLASH_DIAMETER;
    const double opacity = mix(0.8, 1.0, darkness_around(parent));
    const Vector3 place = shot.from + normalized(shot.to - shot.from) * 0.06f;
    MeshInstance& flash
        = add_part(parent, "Muendungsblitz", kit.plate, kit.glow, shot.color.lightened(0.6), place, cube(size));
    flash.tween(FLASH_TIME, [&flash, size, opacity](double share) {
        flash.scale = cube(size * (1 + 0.5 * share));
        flash.opacity = static_cast<float>(opacity * (1 - share));
        if (share == 1)
            flash.remove();
    });
}

} // namespace

void Effects::bb(Node& parent, const BbShot& shot)
{
    if (!parent.has_display() || shot.from.distance(shot.to) <= 0.01f)
        return;
    muzzle_flash(parent, shot);
    parent.add<BbFlight>(shot);
}

void Effects::land_bb(Node& parent, Vector3 point, Vector3 direction, Color color, bool did_hit)
{
    if (!parent.has_display())
        return;
    if (did_hit) {
        bounce_bb(parent, point, direction, color);
    } else {
        LyingBBs::fall_from(parent, point, color);
    }
}

int Effects::bouncing_bbs(Node& parent)
{
    int count = 0;
    for (Node& child : parent.children())
        if (const auto* pellets = dynamic_cast<const BouncingBbs*>(&child))
            count += !pellets->is_burst();
    return count;
}

void Effects::bounce_bb(Node& parent, Vector3 point, Vector3 direction, Color color)
{
    if (!parent.has_display())
        return;
    const RayHit wall = physics(parent).ray(point - direction * 0.25f, point + direction * 0.25f, WORLD);
    if (bouncing_bbs(parent) >= BOUNCE_ACTIVE_MAX || is_low(parent) || !wall) {
        LyingBBs::fall_from(parent, point - direction * 0.1f, color);
        return;
    }
    Random random;
    const Vector3 jitter{float(random.real(-1, 1)), float(random.real(-1, 1)), float(random.real(-1, 1))};
    Vector3 way = direction - wall.normal * (2 * dot(direction, wall.normal));
    way = normalized(way + jitter * static_cast<float>(BOUNCE_JITTER));
    if (dot(way, wall.normal) < 0.1f)
        way = normalized(way + wall.normal * 0.6f);
    const float speed = static_cast<float>(random.real(BOUNCE_SPEED_MIN, BOUNCE_SPEED_MAX));
    parent.add<BouncingBbs>(
        std::vector<FallingBb>{{wall.point + wall.normal * 0.02f, way * speed}}, color, BOUNCE_LIFE);
}

void Effects::grenade_bbs(Node& parent, Vector3 point, Color color)
{
    if (!parent.has_display())
        return;
    Random random;
    std::vector<FallingBb> pellets(is_low(parent) ? GRENADE_BBS_LOW : GRENADE_BBS);
    for (FallingBb& pellet : pellets) {
        pellet.place = point + UP * 0.3f;
        pellet.velocity = any_direction(random) * float(random.real(GRENADE_BB_SPEED_MIN, GRENADE_BB_SPEED_MAX));
    }
    parent.add<BouncingBbs>(std::move(pellets), color, GRENADE_BB_LIFE);
}

void Effects::explosion(Node& parent, Vector3 point)
{
    if (!parent.has_display())
        return;
    constexpr double SECONDS = 0.16;
    constexpr float RADIUS = 0.9f;
    auto fire = share<Material>();
    fire->albedo = {1.0, 0.32, 0.04, 0.85};
    fire->blend = Material::ALPHA;
    fire->emission = {1.0, 0.12, 0.0};
    fire->emission_energy = 10;
    const auto round = share<Mesh>(make_sphere(RADIUS, 32, 16));
    MeshInstance& ball = add_part(parent, "Explosion", round, fire, WHITE, point, cube(1));
    ball.call_after(SECONDS, [&ball] { ball.remove(); });
}

void Effects::shimmer(Node& parent, Vector3 point, Color color)
{
    if (!parent.has_display() || !parent.is_in_world())
        return;
    EffectKit& kit = parent.tree().keep<EffectKit>();
    const Color tint = Color{0.88, 0.8, 1.0}.mixed(color, 0.25);
    Node3D& shimmer = parent.add<Node3D>("Schimmer");
    shimmer.position = point;
    auto sparks = make<Particles>("Funken", 60, 1.3);
    sparks->position.y = 1;
    sparks->is_one_shot = true;
    sparks->explosiveness = 0.6f;
    sparks->from = {Particles::SPHERE, {0.45f, 0.45f, 0.45f}};
    sparks->spread = static_cast<float>(radians(70));
    sparks->acceleration = UP * 0.6f;
    sparks->speed = {0.4f, 1.6f};
    sparks->size = {0.5f, 1.1f};
    sparks->plate = {0.13, 0.13};
    sparks->material = kit.glow;
    sparks->tint = tint;
    shimmer.adopt(std::move(sparks));
    PointLight& light = shimmer.add<PointLight>("Licht");
    light.position.y = 1.1f;
    light.color = tint;
    light.range = 6;
    light.tween(1.15, [&light](double share) {
        const double t = share * 1.15;
        light.energy = static_cast<float>(t < 0.15 ? 2.5 * t / 0.15 : 2.5 * (1.15 - t));
    });
    shimmer.call_after(2, [&shimmer] { shimmer.remove(); });
}

void Effects::laser(Node& parent, Vector3 from, Vector3 to, Color color, double seconds, float thickness)
{
    if (!parent.has_display() || from.distance(to) <= 0.01f)
        return;
    EffectKit& kit = parent.tree().keep<EffectKit>();
    MeshInstance& beam = parent.add<MeshInstance>("Strahl", share<Mesh>(make_cylinder(1, 1, 1, 8)));
    beam.material = kit.hot;
    beam.tint = color;
    beam.numbers = {8};
    beam.shadow = Visual::NONE;
    // Upright meshes lie along the view when turned by a quarter.
    beam.set_local(Transform::looking((from + to) * 0.5f, to) * Transform::of({}, {static_cast<float>(PI / 2), 0, 0}));
    beam.scale = {thickness, from.distance(to), thickness};
    beam.call_after(seconds, [&beam] { beam.remove(); });
}
