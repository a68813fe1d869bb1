#include "game/play/weapons/halo.h"

#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/effect_kit.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double PROTECT_RADIUS = 10, LIGHT_RANGE = 30, LIGHT_ENERGY = 7, FADE_TIME = 1.5;
constexpr float RING_HEIGHT = 2.05f, RING_RADIUS = 0.24f, RING_THICKNESS = 0.035f;
constexpr Color RING{1.0, 0.97, 0.9}, GOLD{1.0, 0.8, 0.38};

static double tuned(const Node& anywhere, double ItemType::*field, double otherwise)
{
    return ItemCatalog::of(anywhere).tuned("heiligenschein", field, otherwise);
}

bool Halo::protects(const PlayerCharacter& player)
{
    if (!player.is_alive())
        return false;
    for (const PlayerCharacter& mate : player.all(ALL_PLAYERS))
        if (mate.state.halo_left > 0 && mate.team == player.team && mate.is_alive()
            && mate.position.distance(player.position) <= tuned(player, &ItemType::protection_radius, PROTECT_RADIUS))
            return true;
    return false;
}

Halo::Halo(const PlayerCharacter& bearer) : Node3D("Halo"), _bearer(bearer) {}

void Halo::ready()
{
    position.y = RING_HEIGHT;
    is_shown = false;
}

void Halo::_build_look()
{
    _ring = &add<MeshInstance>(
        "Ring", share<Mesh>(make_torus(RING_RADIUS - RING_THICKNESS, RING_RADIUS + RING_THICKNESS, 48, 12)));
    _ring->material = share<Material>();
    _ring->material->albedo = RING;
    _ring->material->metallic = 0.6f;
    _ring->material->roughness = 0.2f;
    _ring->shadow = Visual::NONE;

    _light = &add<PointLight>("Licht");
    _light->position.y = 0.1f;
    _light->color = {1.0, 0.96, 0.88};
    _light->range = static_cast<float>(tuned(*this, &ItemType::light_range, LIGHT_RANGE));
    _energy = tuned(*this, &ItemType::light_energy, LIGHT_ENERGY);

    _sparkles = &add<Particles>("Funkeln", 28, 1.4);
    _sparkles->from = {.shape = Particles::RING, .radius = RING_RADIUS, .inner = RING_RADIUS - 0.02f, .height = 0.02f};
    _sparkles->spread = static_cast<float>(radians(25));
    _sparkles->acceleration = {0, 0.05f, 0};
    _sparkles->speed = {0.05f, 0.18f};
    _sparkles->size = {0.5f, 1.2f};
    _sparkles->size_over_life = {{{0, 0.2f}, {0.25f, 1}, {1, 0}}};
    _sparkles->first_colors = {WHITE, WHITE.mixed(GOLD, 0.5), GOLD};
    _sparkles->plate = {0.035, 0.035};
    _sparkles->material = tree().keep<EffectKit>().glow;
    _sparkles->shadow = Visual::NONE;
}

void Halo::frame(double seconds)
{
    is_shown = _bearer.state.halo_left > 0 && _bearer.is_alive();
    if (!is_shown) {
        _time = 0; // it fades in again the next time
        if (_sparkles)
            _sparkles->emits = false;
        return;
    }
    if (!_ring)
        _build_look();
    _time += seconds;
    const double fade = std::min(_time / FADE_TIME, 1.0), shimmer = 0.5 + 0.5 * std::sin(2.3 * _time);
    _ring->rotation.y = static_cast<float>(wrapped_angle(0.6 * _time));
    _ring->position.y = static_cast<float>(0.025 * std::sin(1.7 * _time));
    _ring->material->emission = RING.mixed(GOLD, 0.2 + 0.3 * shimmer);
    _ring->material->emission_energy = static_cast<float>((3 + 1.5 * shimmer) * fade);
    shine_softly(*_light, _energy, fade * (0.95 + 0.05 * shimmer), _energy);
    _sparkles->emits = true;
}
