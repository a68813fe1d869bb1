#include "game/people/enemies/enemy_figure.h"

#include "base/text.h"
#include "game/looks/figures/classic_models.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/items/boss_loot.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <cmath>

static Shared<Material> glowing(Color albedo, Color emission, double energy, double roughness)
{
    auto material = share<Material>();
    material->albedo = albedo;
    material->emission = emission;
    material->emission_energy = static_cast<float>(energy);
    material->roughness = static_cast<float>(roughness);
    return material;
}

static MeshInstance& add_part(Node3D& to, Surface surface, Vector3 place, const Shared<Material>& material)
{
    MeshInstance& part = to.add<MeshInstance>("", share<Mesh>(std::move(surface)));
    part.position = place;
    part.material = material;
    return part;
}

EnemyFigure::EnemyFigure(StreetEnemy& enemy, const EnemyKind& kind) : Node3D("Visual"), _enemy(enemy), _kind(kind) {}

void EnemyFigure::ready()
{
    const EnemyKind& kind = _kind;
    if (!_enemy.model.empty()) {
        if (Owned<Node3D> model = ClassicModels::build_plain("characters/" + _enemy.model)) {
            const float size = 1.7f * kind.size / static_cast<float>(ClassicModels::FIGURE_HEIGHT);
            model->scale = Vector3{kind.girth, 1, kind.girth} * size;
            _model = &adopt(std::move(model));
            return;
        }
        warn("Enemy-Modell %s nicht gefunden, nehme Kapsel.", _enemy.model);
    }
    const float size = kind.size;
    auto skin = glowing(kind.body, kind.body, kind.is_guard ? 0.35 : 0.4, 0.85);
    MeshInstance& body = add_part(*this, make_capsule(0.32f * size, 1.7f * size), UP * (0.85f * size), skin);
    body.scale = {kind.girth, 1, kind.girth};
    if (kind.is_guard)
        _build_guard();
    else
        _build_capsule();
}

Node3D& EnemyFigure::_add_eye(Vector3 place, float radius, const Shared<Material>& material)
{
    MeshInstance& eye = add_part(*this, make_sphere(radius), place, material);
    const Vector3 half = _kind.is_guard ? Vector3{0.04f, 0.03f, 0.04f} : Vector3{0.05f, 0.035f, 0.05f};
    MeshInstance& pupil = add_part(
        eye, make_ball(half * _kind.size), {0, 0, -0.88f * radius}, glowing({0.03, 0.02, 0.02}, BLACK, 0, 0.25));
    pupil.shadow = Visual::NONE;
    if (!_eye) {
        _eye = &eye;
        _pupil = &pupil;
        _eye_radius = radius;
    }
    return eye;
}

void EnemyFigure::_build_capsule()
{
    const EnemyKind& kind = _kind;
    _add_eye({0, 1.42f * kind.size, -0.27f * kind.girth * kind.size}, 0.14f * kind.size,
        glowing(kind.visor, BossLoot::visor_glow(kind.visor), 3, 0.4));
}

void EnemyFigure::_build_guard()
{
    const float size = _kind.size, front = -0.27f * _kind.girth * size;
    const auto white = glowing({0.95, 0.97, 1}, {0.85, 0.92, 1}, 1.6, 0.4);
    for (float side : {-0.115f, 0.115f})
        _add_eye({side * size, 1.4f * size, front}, 0.085f * size, white);
    const auto cloth = glowing({0.05, 0.07, 0.2}, BLACK, 0, 0.6);
    add_part(*this, make_cylinder(0.34f * size, 0.3f * size, 0.13f * size), UP * (1.74f * size), cloth);
    add_part(*this, make_cylinder(0.36f * size, 0.36f * size, 0.025f * size), {0, 1.69f * size, -0.07f * size}, cloth);
    auto gold = glowing({1, 0.82, 0.2}, BLACK, 0, 0.3);
    gold->metallic = 0.8f;
    add_part(*this, make_ball({0.045f * size, 0.03f * size, 0.045f * size}), {0, 1.76f * size, -0.32f * size}, gold);
}

void EnemyFigure::frame(double seconds)
{
    if (_model && _enemy.is_alive())
        _waddle();
    if (_enemy.is_alive())
        return _turn_pupil(seconds);
    // Tips over to its side and lies.
    _fallen = std::min(_fallen + seconds / 0.45, 1.0);
    rotation.z = static_cast<float>(PI / 2 * _fallen * _fallen);
    position.y = 0.32f * _kind.size * static_cast<float>(_fallen);
}

// Models have stiff legs: they walk from one to the other.
void EnemyFigure::_waddle()
{
    constexpr float STRIDES = 2.4f, LEAN = 0.11f, LIFT = 0.07f; // radians a metre, radians, metres
    _walked += std::min(_enemy.position.flat_distance(_place_before), 0.5f);
    _place_before = _enemy.position;
    const float swing = std::sin(_walked * STRIDES);
    _model->rotation.z = LEAN * swing;
    _model->position.y = LIFT * std::abs(swing) * _kind.size;
}

void EnemyFigure::_turn_pupil(double seconds)
{
    const Camera* camera = current_camera(tree());
    if (!_pupil || !camera || camera->world_position().distance(_enemy.position) > 80)
        return;
    if ((_wander_left -= seconds) <= 0) {
        _wander_left = _random.real(0.3, 1.1);
        _wander_yaw = _random.real(-0.35, 0.35);
        _wander_pitch = _random.real(-0.2, 0.2);
    }
    const Vector3 eye = _eye->world_position();
    Vector3 wanted{0, 0, -1};
    float nearest = 60;
    for (const PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (const float distance = player.position.distance(eye); distance < nearest) {
            nearest = distance;
            wanted = normalized(_eye->to_local(player.position + UP * 1.5f));
        }
    }
    // A little restless, and never further than an eye can turn.
    wanted = Transform::of({}, {float(_wander_pitch), float(_wander_yaw), 0}).turned(wanted);
    constexpr float COSINE = 0.5f, SINE = 0.866f; // of 60 degrees
    if (-wanted.z < COSINE)
        wanted = normalized(Vector3{wanted.x, wanted.y, 0}) * SINE + Vector3{0, 0, -COSINE};
    _looks = normalized(mix(_looks, wanted, static_cast<float>(std::min(1.0, 14 * seconds))));
    _pupil->position = _looks * (0.88f * _eye_radius);
}
