#include "game/play/weapons/heal_circle.h"

#include "base/random.h"
#include "base/value.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/effect_kit.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int REVIVE_HEALTH = 5;
constexpr float MAX_HEIGHT = 3.5f; // above or below the centre
constexpr double WARN_SECONDS = 5, FADE_SECONDS = 1.5;
constexpr int SHAFTS = 14;
constexpr Color GREEN{0.35, 1.0, 0.55}, WHITISH{0.85, 1.0, 0.9};

// Two circles heal nobody twice as fast. Kept by the tree.
struct LastHeals {
    std::map<int, std::int64_t> at; // by player, in steps of the world
};

} // namespace

HealCircle::HealCircle(const Record& record)
    : Node3D(record.text("n"))
    , owner_peer(record.whole("by"))
    , radius(static_cast<float>(record.number("r", 10)))
    , _rate(record.number("rt", 5))
    , _left(record.number("left", 30))
{
}

void HealCircle::ready()
{
    if (has_display())
        _build_look();
}

void HealCircle::step(double seconds)
{
    _time += seconds;
    _left -= seconds;
    if (_left <= (is_server() ? 0 : -1)) // elsewhere the server's word comes first
        return remove();
    if (is_server())
        _heal(seconds);
    if (_disc)
        _show();
}

void HealCircle::_heal(double seconds)
{
    std::map<int, std::int64_t>& last_heals = tree().keep<LastHeals>().at;
    const std::int64_t now = tree().step_number();
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        const Vector3 way = player.position - position;
        if (player.ghost || player.companion || way.flat().length() > radius || std::abs(way.y) > MAX_HEIGHT)
            continue;
        if (!player.is_alive()) {
            player.health.server_revive_by_circle(REVIVE_HEALTH);
            continue;
        }
        if (player.state.health >= player.health.max_health()) {
            _carry.erase(player.peer_id);
            continue;
        }
        std::int64_t& last = last_heals[player.peer_id];
        if (last == now)
            continue;
        last = now;
        double& carry = _carry[player.peer_id];
        carry += _rate * seconds;
        if (const int whole = static_cast<int>(carry + 1e-9); whole > 0) {
            player.health.heal(whole);
            carry -= whole;
        }
    }
}

// --- What one sees ------------------------------------------------------------------------------

void HealCircle::_build_look()
{
    const Shared<Material>& light = tree().keep<EffectKit>().light;
    const auto shape = [&](const char* name, Surface surface, float height, Color color, double opacity) {
        MeshInstance& mesh = add<MeshInstance>(name, share<Mesh>(std::move(surface)));
        mesh.position.y = height;
        mesh.material = light;
        mesh.tint = color;
        mesh.opacity = static_cast<float>(opacity);
        mesh.shadow = Visual::NONE;
        return &mesh;
    };
    _disc = shape("Scheibe", make_cylinder(radius, radius, 0.02f, 48), 0.03f, GREEN, 0.16);
    _rim = shape("Rand", make_torus(radius - 0.18f, radius, 48, 8), 0.06f, WHITISH, 0.9);
    _rim->scale.y = 0.12f;
    shape("Ring", make_torus(radius / 2 - 0.1f, radius / 2, 36, 6), 0.05f, GREEN, 0.5)->scale.y = 0.1f;
    _core = shape("Mitte", make_cylinder(0.7f, 0.05f, 11, 16, false), 5.5f, WHITISH, 0.22);

    // The place is the seed, so everybody sees the same shafts.
    Random random(static_cast<std::uint64_t>(static_cast<std::int64_t>(13 * position.x + 7 * position.z) + 11));
    for (int i = 0; i < SHAFTS; ++i) {
        const double angle = random.real(0, TAU), away = std::sqrt(random.real(0, 1)) * (radius - 0.8);
        const float foot = static_cast<float>(random.real(0.18, 0.4)), height = static_cast<float>(random.real(5, 9));
        MeshInstance* shaft = shape("Strahl", make_cylinder(foot, 0.02f, height, 8, false), 0, GREEN, 0.28);
        shaft->position = {static_cast<float>(std::sin(angle) * away), 0, static_cast<float>(std::cos(angle) * away)};
        _shafts.push_back({shaft, height, static_cast<float>(random.real(0, TAU))});
    }

    _sparks = &add<Particles>("Funken", 320, 3.2);
    _sparks->position.y = 0.05f;
    _sparks->pre_run = 3;
    _sparks->from = {.shape = Particles::RING, .radius = radius, .height = 0.1f};
    _sparks->spread = static_cast<float>(radians(8));
    _sparks->speed = {1.0f, 2.4f};
    _sparks->size = {0.5f, 1.2f};
    _sparks->plate = {0.22, 0.22};
    _sparks->material = share<Material>(*tree().keep<EffectKit>().halo);
    _sparks->material->picture = Texture::radial(64, {{0, 1}, {0.35f, 0.55f}, {1, 0}});
    _sparks->tint = {0.595, 1.0, 0.72};
    _sparks->shadow = Visual::NONE;

    _light = &add<PointLight>("Licht");
    _light->position.y = 1.2f;
    _light->color = GREEN;
    _light->range = radius + 3;
    play_at(*this, "heilkreis", position, 80, 3);
    _show();
}

void HealCircle::_show()
{
    const double blink = _left < WARN_SECONDS ? 0.5 + 0.5 * std::sin(14 * _time) : 1;
    const double fade = std::clamp(_left / FADE_SECONDS, 0.0, 1.0);
    _rim->opacity = static_cast<float>(0.9 * blink * fade);
    _disc->opacity = static_cast<float>((0.16 + 0.05 * std::sin(2 * _time)) * fade);
    // Whoever laid it stands in its middle, and wants to see more than light.
    const Camera* camera = current_camera(tree());
    const auto seen_from = [&](const MeshInstance& beam) {
        return camera ? clamp((camera->world_position().flat_distance(beam.world_position()) - 0.8) / 2, 0.0, 1.0) : 1;
    };
    _core->opacity = static_cast<float>(0.22 * seen_from(*_core));
    for (const Shaft& shaft : _shafts) {
        const float stretch = static_cast<float>(0.85 + 0.15 * std::sin(2.4 * _time + shaft.phase));
        shaft.mesh->scale.y = stretch;
        shaft.mesh->position.y = shaft.height * stretch / 2;
        shaft.mesh->opacity
            = static_cast<float>((0.22 + 0.08 * std::sin(3 * _time)) * blink * fade * seen_from(*shaft.mesh));
    }
    _light->energy = static_cast<float>(1.4 * blink * fade);
    _sparks->emits = _left > 1;
}
