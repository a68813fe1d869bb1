/*
 * Sets off an explosion that runs without further calls once the node is in the world. The
 * constructor stores the place, and ready() hangs a flash, a light and four particle bursts below
 * the node, so their offsets are heights above that place. Two tweens drive the flash and the
 * light, while the bursts run out on their own lifetimes. A timer as long as the smoke then
 * removes the node with everything on it.
 */
#include "game/looks/effects/fireball.h"

#include "game/core/graphics_settings.h"
#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

// Seconds
constexpr double FLASH = 0.12, LIGHT = 0.95, FIRE = 0.75, SPARKS = 0.9, DUST = 2.2, SMOKE = 4.5;
constexpr float LIGHT_ENERGY = 26;

Fireball::Fireball(Vector3 place) : Node3D("Explosion") { position = place; }

Particles& Fireball::_burst(const char* name, int amount, double lifetime)
{
    // Low quality halves the count, rounded up so that a burst of one would still show: 26 become
    // 13, 22 become 11.
    const bool is_plain = tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
    auto fresh = make<Particles>(name, is_plain ? (amount + 1) / 2 : amount, lifetime);
    fresh->is_one_shot = true;
    fresh->explosiveness = 1;
    fresh->shadow = Visual::NONE;
    // PI lets the particles fly in every direction. Dust and sparks narrow this afterwards in
    // ready().
    fresh->spread = static_cast<float>(PI);
    return adopt(std::move(fresh));
}

void Fireball::ready()
{
    const EffectKit& kit = tree().keep<EffectKit>();

    MeshInstance& flash = add<MeshInstance>("Blitz", kit.plate);
    flash.material = kit.flash;
    flash.shadow = Visual::NONE;
    flash.position.y = 0.5f;
    // The plate grows from 5 to 11 while it fades, slowly at first: halfway its opacity is still
    // 0.75. It stays a child until the whole node goes, so the last step has to hide it.
    flash.tween(FLASH, [&flash](double share) {
        const float size = static_cast<float>(5 + 6 * share);
        flash.scale = {size, size, size};
        flash.opacity = static_cast<float>(1 - share * share);
        flash.is_shown = share < 1;
    });

    PointLight& light = add<PointLight>("Licht");
    light.position.y = 1.2f;
    light.color = {1, 0.62, 0.3};
    light.range = 26;
    // A steep fall plus a weak, even one: the energy starts at 26, is down to about 2.6 at half
    // time and reaches 0 at the end, so a faint glow outlasts the first blaze.
    light.tween(LIGHT, [&light](double share) {
        light.energy = static_cast<float>(LIGHT_ENERGY * (0.85 * std::pow(1 - share, 5) + 0.15 * (1 - share)));
    });

    Particles& smoke = _burst("Rauch", 26, SMOKE);
    EffectKit::smoke_from(*this, smoke);
    smoke.position.y = 0.7f;
    smoke.from = {Particles::SPHERE, {0.7f, 0.5f, 0.7f}};
    smoke.speed = {0.8f, 3.2f};
    smoke.damping = {1.2f, 2.2f};
    smoke.acceleration = UP * 0.45f;
    smoke.plate = {2.6, 2.6};
    smoke.size = {0.7f, 1.3f};
    smoke.size_over_life.stops = {{0, 0.35f}, {0.15f, 0.9f}, {1, 1.9f}};
    smoke.first_colors = {{0.2, 0.19, 0.18}, {0.32, 0.3, 0.28}, {0.42, 0.4, 0.37}};
    smoke.color_over_life.stops
        = {{0, WHITE.alpha(0)}, {0.06f, WHITE.alpha(0.9)}, {0.4f, WHITE.alpha(0.6)}, {1, WHITE.alpha(0)}};

    // Thrown up and outwards, it soon sinks again.
    Particles& dust = _burst("Staub", 26, DUST);
    // Called before the settings below, so that those have the last word.
    EffectKit::smoke_from(*this, dust);
    dust.position.y = 0.15f;
    dust.from = {Particles::RING, {}, 1.1f, 0.5f, 0.1f};
    dust.spread = static_cast<float>(radians(82));
    dust.speed = {3, 8};
    dust.damping = {4, 6};
    dust.acceleration = UP * -0.8f;
    dust.plate = {1.7, 1.7};
    dust.size = {0.7f, 1.3f};
    dust.size_over_life.stops = {{0, 0.3f}, {0.2f, 1}, {1, 1.7f}};
    dust.first_colors = {{0.5, 0.44, 0.36}, {0.58, 0.52, 0.44}};
    dust.color_over_life.stops = {{0, WHITE.alpha(0.8)}, {0.3f, WHITE.alpha(0.5)}, {1, WHITE.alpha(0)}};

    Particles& fire = _burst("Feuer", 22, FIRE);
    fire.material = kit.fire;
    fire.position.y = 0.6f;
    fire.from = {Particles::SPHERE, {0.4f, 0.4f, 0.4f}};
    fire.speed = {1.5f, 5};
    fire.damping = {3, 5};
    fire.acceleration = UP * 1.5f;
    fire.plate = {2.1, 2.1};
    fire.size = {0.6f, 1.2f};
    fire.size_over_life.stops = {{0, 0.3f}, {0.25f, 1}, {1, 1.35f}};

    Particles& sparks = _burst("Funken", 46, SPARKS);
    sparks.material = kit.sparks;
    sparks.position.y = 0.4f;
    sparks.spread = static_cast<float>(radians(85));
    sparks.speed = {5, 15};
    sparks.damping = {0.5f, 1.5f};
    sparks.acceleration = UP * -9.8f;
    sparks.plate = {0.09, 0.09};
    sparks.size = {0.5f, 1.2f};
    sparks.color_over_life.stops = {{0, {1, 0.85, 0.5}}, {0.6f, {1, 0.5, 0.15}}, {1, {0.8, 0.15, 0.02, 0}}};

    // SMOKE is the longest of the times above. Whoever gives another burst a longer life has to
    // lengthen this wait too, or it is cut off.
    call_after(SMOKE, [this] { remove(); });
}
