#include "game/looks/effects/fire.h"

#include "files/content.h"
#include "game/core/graphics_settings.h"
#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/light.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

// What flames and smoke look like; sparks are round.
struct FirePictures {
    Shared<Material> flame, smoke;
};

Shared<Material> painted(const Shared<Material>& glow, const char* picture)
{
    auto material = share<Material>(*glow);
    if (has_content(picture))
        material->picture = Texture::load(picture);
    return material;
}

const FirePictures& fire_pictures(const Node& fire)
{
    FirePictures& pictures = fire.tree().keep<FirePictures>();
    if (!pictures.flame) {
        const Shared<Material>& glow = fire.tree().keep<EffectKit>().glow;
        pictures.flame = painted(glow, "textures/zeitreise/flamme.png");
        pictures.smoke = painted(glow, "textures/zeitreise/rauch.png");
        pictures.smoke->blend = Material::ALPHA;
    }
    return pictures;
}

} // namespace

Fire::Fire(double size, std::string name) : Node3D(std::move(name)), _size(size) { join(FIRES); }

Particles& Fire::_add(const char* name, int amount, double lifetime, double width, double height)
{
    auto fresh = make<Particles>(name, amount, lifetime);
    const auto size = static_cast<float>(_size);
    fresh->material = tree().keep<EffectKit>().glow;
    fresh->from = {Particles::SPHERE, Vector3{0.12f, 0.12f, 0.12f} * size};
    fresh->spread = static_cast<float>(radians(18));
    fresh->size = {0.6f, 1.2f};
    fresh->size_over_life.stops = {{0, 0.7f}, {0.3f, 1}, {1, 0.1f}};
    fresh->plate = {width * _size, height * _size};
    fresh->pre_run = lifetime;
    return adopt(std::move(fresh));
}

void Fire::ready()
{
    const auto size = static_cast<float>(_size);
    const bool is_plain = tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
    const FirePictures& pictures = fire_pictures(*this);
    Particles& flames = _add("Flamme", is_plain ? 10 : 26, 0.85, 0.31, 0.575);
    flames.material = pictures.flame;
    flames.from.half = Vector3{0.14f, 0.14f, 0.14f} * size;
    flames.speed = {0.5f * size, 1.1f * size};
    flames.acceleration = UP * 1.3f;
    flames.color_over_life.stops = {{0, {1, 0.95, 0.55, 0.9}}, {0.45f, {1, 0.55, 0.12, 0.8}}, {1, {0.7, 0.1, 0.02, 0}}};
    if (!is_plain) {
        Particles& smoke = _add("Rauch", 6, 3.2, 0.9, 0.9);
        smoke.material = pictures.smoke;
        smoke.position.y = 0.55f * size;
        smoke.spread = static_cast<float>(radians(14));
        smoke.speed = {0.25f * size, 0.5f * size};
        smoke.acceleration = {0.05f, 0.25f, 0};
        smoke.size = {0.9f, 1.3f};
        smoke.size_over_life.stops = {{0, 0.25f}, {1, 1.6f}};
        smoke.color_over_life.stops = {{0, {0.2, 0.18, 0.16, 0}}, {0.25f, {0.2, 0.18, 0.16, 0.22}},
            {0.7f, {0.22, 0.2, 0.19, 0.1}}, {1, {0.16, 0.14, 0.13, 0}}};

        Particles& sparks = _add("Funken", 8, 1.7, 0.07, 0.07);
        sparks.speed = {0.9f * size, 1.8f * size};
        sparks.acceleration = UP * 0.8f;
        sparks.color_over_life.stops = {{0, {1, 0.9, 0.5, 1}}, {0.45f, {1, 0.5, 0.1, 0.8}}, {1, {0.5, 0.1, 0, 0}}};
    }
    _phase = Random().real(0, 100);
    _light = &add<PointLight>("Licht");
    _light->color = {1, 0.62, 0.28};
    _light->range = static_cast<float>(light_range);
    _light->position.y = 0.5f * size + 0.2f;
}

void Fire::frame(double seconds)
{
    _time += seconds;
    const double swing
        = 0.18 * std::sin(9 * _time + _phase) + 0.12 * std::sin(23 * _time + 2 * _phase) + Random().real(-0.04, 0.04);
    const double night = darkness_around(*this);
    _light->energy
        = static_cast<float>(light_energy * std::max(0.82 + swing * flicker, 0.05) * mix(0.35, 1, night) * strength);
}
