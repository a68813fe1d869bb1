#include "game/maps/dungeon/dungeon_effects.h"

#include "game/core/game_world.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/effects.h"
#include "game/looks/effects/shock_effects.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "net/remote_calls.h"
#include "render/mesh_instance.h"

namespace {

constexpr Color SHOT_COLORS[] = {{1.0, 0.35, 0.2}, {1.0, 0.6, 0.1}, {1.0, 0.92, 0.2}, {1.0, 0.2, 0.5}};
constexpr Color BALL{1.0, 0.25, 0.6};

MeshInstance& add_glowing(Node& world, const char* name, Surface shape, Color color)
{
    MeshInstance& thing = world.add<MeshInstance>(name, share<Mesh>(std::move(shape)));
    thing.material = share<Material>();
    thing.material->albedo = color;
    thing.material->is_unshaded = true;
    thing.material->blend = Material::ALPHA;
    thing.shadow = Visual::NONE;
    return thing;
}

} // namespace

const RemoteCalls DungeonEffects::CALLS = {
    {"fx_boss_ball", &DungeonEffects::fx_boss_ball, SERVER},
    {"fx_boss_blast", &DungeonEffects::fx_boss_blast, SERVER},
    {"fx_enemy_shot", &DungeonEffects::fx_enemy_shot, SERVER, {.delivery = UNRELIABLE}},
};

DungeonEffects::DungeonEffects() : Node("Effekte") { answers(CALLS); }

void DungeonEffects::show_enemy_shot(Vector3 from, Vector3 to, bool did_hit, int kind)
{
    to_all(&DungeonEffects::fx_enemy_shot, from, to, did_hit, kind);
}
void DungeonEffects::show_ball(Vector3 from, Vector3 to, double seconds)
{
    to_all(&DungeonEffects::fx_boss_ball, from, to, static_cast<float>(seconds));
}
void DungeonEffects::show_blast(Vector3 at, float radius, double delay)
{
    to_all(&DungeonEffects::fx_boss_blast, at, radius, static_cast<float>(delay));
}

void DungeonEffects::fx_enemy_shot(Place from, Place to, bool did_hit, Whole<0, 3> kind)
{
    const Color color = SHOT_COLORS[kind];
    play_at(*this, kind == BEAM ? "shock_beam" : "shoot", from, 80);
    if (!has_display())
        return;
    Node& world = world_of(*this);
    if (kind == BEAM) {
        ShockEffects::beam(world, from, to, color);
        return ShockEffects::spark(world, to, color);
    }
    Effects::bb(world, {.from = from, .to = to, .color = color, .did_hit = did_hit});
    DungeonGuard* shooter = nullptr;
    float nearest = 2.5f;
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        if (auto* guard = dynamic_cast<DungeonGuard*>(&enemy);
            guard && !guard->look.empty() && guard->position.flat_distance(from) <= nearest) {
            nearest = guard->position.flat_distance(from);
            shooter = guard;
        }
    if (shooter)
        shooter->show_shot();
}

void DungeonEffects::fx_boss_ball(Place from, Place to, float seconds)
{
    play_at(*this, "shock_ball_launch", from, 80);
    const double time = clamp(static_cast<double>(seconds), 0.1, 10.0);
    call_after(time, [this, to] {
        play_at(*this, "shock_ball_pop", to, 80);
        ShockEffects::spark(world_of(*this), to, BALL);
        ShockEffects::spark(world_of(*this), to + UP * 0.4f, {1.0, 0.6, 0.2});
    });
    if (!has_display())
        return;
    Node3D& ball = world_of(*this).adopt(ShockEffects::build_ball(BALL, true, 1.8f));
    ball.position = from;
    ball.tween(time, [&ball, from, to](double share) {
        ball.position = mix(from, to, static_cast<float>(share));
        if (share >= 1)
            ball.remove();
    });
}

void DungeonEffects::fx_boss_blast(Place at, float radius, float delay)
{
    const double time = clamp(static_cast<double>(delay), 0.1, 10.0);
    call_after(time, [this, at] {
        play_at(*this, "shock_far_boom", at, 150);
        constexpr double RADIUS = ShockGun::NUMBERS[ShockGun::RANGE].radius; // given, it makes no sound of its own
        ShockEffects::blast(world_of(*this), at + UP, ShockGun::RANGE, {1.0, 0.35, 0.2}, RADIUS);
    });
    if (!has_display())
        return;
    MeshInstance& disc = add_glowing(world_of(*this), "Warnung",
        make_cylinder(clamp(radius, 0.5f, 20.0f), clamp(radius, 0.5f, 20.0f), 0.06f, 40), {1.0, 0.15, 0.1});
    disc.position = at + UP * 0.06f;
    disc.tween(time, [&disc](double share) {
        disc.opacity = static_cast<float>(mix(0.18, 0.65, share));
        if (share >= 1)
            disc.remove();
    });
}
