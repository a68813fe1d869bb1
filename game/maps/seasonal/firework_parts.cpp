#include "game/maps/seasonal/firework_parts.h"

#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

// Stars are brighter than paper can be; the picture's own glow does the rest. They are as large as they look from afar,
// so who stands beside them sees sparks instead of balls that fill the picture. Far away they keep the size and
// strength of a point of light, and haze dims them less than what is lit by them: else nobody would see those of the
// next street.
const SurfaceHook STAR{"firework_star", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec3 middle = vec3(i_row0.w, i_row1.w, i_row2.w);
    float away = distance(middle, camera.xyz), radius = max(distance(world, middle), 0.001);
    float least = 2.5 * lens.y / picture.y * away / radius;
    world = middle + (world - middle) * max(pow(clamp(away / 30.0, 0.0, 1.0), 1.2), least);
})",
    R"(
void surface(inout Surface s)
{
    float away = distance(v_place, camera.xyz);
    float far = smoothstep(40.0, 200.0, away);
    s.albedo *= mix(5.0, 2.0, far);
    s.alpha = min(s.alpha * mix(1.0, 8.0, far) * exp(-0.1 * fog.w * away), 1.0);
})"};

struct FireworkKit {
    Shared<Material> star = share<Material>(), smoke = share<Material>();
    explicit FireworkKit(Tree& tree)
    {
        *star = *tree.keep<EffectKit>().glow;
        star->hook = &STAR;
        star->has_fog = false;
        smoke->picture = Texture::radial(64, {{0, 0.9f}, {0.4f, 0.5f}, {1, 0}});
        smoke->blend = Material::ALPHA;
        smoke->facing = Material::TO_CAMERA;
        smoke->is_unshaded = true;
        smoke->receives_shadows = false;
        smoke->switches = "ROUND_PLATE=1.5";
    }
};

Particles& add_particles(Node3D& parent, const char* name, Vector3 place, double amount, double lifetime)
{
    Particles& particles = parent.add<Particles>(name, std::max(static_cast<int>(amount), 4), lifetime);
    particles.position = place;
    particles.plate = {1, 1};
    particles.material = parent.tree().keep<FireworkKit>().star;
    particles.color_over_life.stops = {{0, WHITE}, {1, WHITE.alpha(0)}};
    return particles;
}

void remove_after(Node& node, double seconds)
{
    node.call_after(seconds, [&node] { node.remove(); });
}

float f(double value) { return static_cast<float>(value); }

} // namespace

const std::vector<Color>& FireworkParts::colors()
{
    static const std::vector<Color> COLORS{
        {1, 0.25, 0.2}, {1, 0.8, 0.2}, {0.3, 1, 0.4}, {0.3, 0.7, 1}, {0.9, 0.4, 1}, {1, 1, 1}, {1, 0.55, 0.15}};
    return COLORS;
}

Particles& FireworkParts::add_sparks(Node3D& parent, const Sparks& sparks, double scale)
{
    Particles& particles = add_particles(parent, "Funken", sparks.place, sparks.amount * scale, sparks.lifetime);
    particles.spread = f(radians(sparks.spread));
    particles.speed = {sparks.slowest, sparks.fastest};
    particles.acceleration = {0, sparks.gravity, 0};
    particles.size = {sparks.smallest, sparks.largest};
    particles.tint = sparks.color;
    return particles;
}

void FireworkParts::turn_through_colors(Particles& sparks)
{
    sparks.color_over_life.stops.clear();
    for (std::size_t i = 0; i < colors().size(); ++i) {
        const float step = 1.0f / static_cast<float>(colors().size()), from = step * static_cast<float>(i);
        sparks.color_over_life.stops.push_back({from, colors()[i]});
        sparks.color_over_life.stops.push_back({from + step * 0.999f, colors()[i]});
    }
}

void FireworkParts::launch_rocket(Node3D& parent, const Rocket& rocket, double scale, Function<void(Vector3)> burst)
{
    Particles& trail = add_particles(parent, "Rakete", rocket.start, 28 * scale, 0.5);
    trail.direction = -UP;
    trail.spread = f(radians(25));
    trail.speed = {0.2f, 0.8f};
    trail.size = {0.8f, 1.3f};
    trail.tint = {1, 0.85, 0.5};
    trail.from.shape = Particles::BOX;
    const Vector3 from = rocket.start, top{from.x + rocket.drift.x, rocket.height, from.z + rocket.drift.z};
    trail.tween(rocket.time, [&trail, from, top, burst = std::move(burst)](double share) {
        // Sparks fall all along the way since the last picture, or the trail would be a row of dots.
        const Vector3 before = trail.position + trail.from.half, now = mix(from, top, f(share * share));
        trail.from.half = (now - before) / 2;
        trail.position = before + trail.from.half;
        if (share < 1)
            return;
        trail.emits = false;
        remove_after(trail, trail.lifetime);
        burst(top);
    });
}

void FireworkParts::burst(Node3D& parent, Vector3 place, Color color, double size, double scale, double rise)
{
    const double lifetime = 3.2 * clamp(0.55 + 0.45 * size, 0.5, 1.4);
    Particles& stars = add_particles(parent, "Stern", place, 260 * clamp(size, 0.15, 1.6) * scale, lifetime);
    stars.space = Particles::WITH_NODE;
    stars.is_one_shot = true;
    stars.explosiveness = 1;
    stars.spread = f(PI);
    stars.speed = {f(9 * size), f(17 * size)};
    stars.damping = {1.6f, 2.4f};
    stars.acceleration = {0, -2.5f, 0};
    const double wide = clamp(size, 0.4, 1.4);
    stars.size = {f(1.1 * wide), f(1.9 * wide)};
    stars.tint = color;
    stars.tween(lifetime,
        [&stars, place, rise](double share) { stars.position = place + UP * f(rise * std::sin(share * PI / 2)); });
    remove_after(stars, lifetime + 0.4);
}

static Particles& add_smoke(Node3D& parent, Vector3 place, double amount, double lifetime)
{
    Particles& puff = add_particles(parent, "Rauch", place, amount, lifetime);
    puff.material = parent.tree().keep<FireworkKit>().smoke;
    puff.is_one_shot = true;
    remove_after(puff, lifetime + 0.6);
    return puff;
}

void FireworkParts::smoke(Node3D& parent, Vector3 place, double size, double scale, double strength)
{
    Particles& puff = add_smoke(parent, place, 18 * clamp(size, 0.4, 3.0) * scale, 4);
    puff.explosiveness = 0.9f;
    puff.spread = f(PI / 2);
    puff.speed = {f(0.4 * size), f(1.6 * size)};
    puff.damping = {0.8f, 1.2f};
    puff.acceleration = {0.6f, 0.25f, 0};
    puff.size = {f(2 * size), f(3.6 * size)};
    puff.tint = {0.5, 0.5, 0.52, strength};
}

void FireworkParts::steam(Node3D& parent, Vector3 place, double scale)
{
    Particles& puff = add_smoke(parent, place, 24 * scale, 3);
    puff.explosiveness = 0.8f;
    puff.spread = f(radians(30));
    puff.speed = {0.6f, 1.4f};
    puff.acceleration = {0, 0.4f, 0};
    puff.size = {2.5f, 4.5f};
    puff.tint = {0.6, 0.6, 0.62, 0.5};
}

void FireworkParts::flash(Node3D& parent, Vector3 place, double size)
{
    Particles& light = add_particles(parent, "Blitz", place, 3, 0.15);
    light.is_one_shot = true;
    light.explosiveness = 1;
    light.size = {f(1.6 * size), f(2.2 * size)};
    light.tint = {1, 0.95, 0.8};
    remove_after(light, 0.5);
}
