#include "game/looks/figures/ground_shade.h"

#include "math/scalar.h"
#include "models/material.h"

#include <algorithm>
#include <cmath>

constexpr float RADIUS = 0.55f;

// The lowest step multiplies finished colours instead of light: as much would be twice as dark.
static const SurfaceHook SHADE{"ground_shade", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
#if SHADOWS == 0
    vec2 from_sun = -sun_direction.xz / max(sun_direction.y, 0.5);
    float further = dot(world.xz - vec2(i_row0.w, i_row2.w), normalize(from_sun + 1e-4)) / (0.55 * length(vec3(i_row0.x, i_row1.x, i_row2.x)));
    world.xz += from_sun * mix(numbers.y, numbers.z, 0.5 + 0.5 * further) * clamp(sun_light.g, 0.0, 1.0);
#endif
    world = mix(world, camera.xyz, numbers.x); // over what isn't quite flat, yet behind the foot of the thing itself
})",
    R"(
void surface(inout Surface s)
{
    float sun = clamp(sun_light.g, 0.0, 1.0);
#ifdef DIRECT
    s.alpha = mix(0.5 * s.alpha, 0.38 * smoothstep(0.03, 0.25, s.alpha), sun);
#else
    s.alpha *= 1.0 - 0.4 * sun; // it has shadows of its own
#endif
})"};

static const Shared<Mesh>& disc_on_the_ground()
{
    static const Shared<Mesh> mesh = [] {
        constexpr struct {
            float radius;
            double dark;
        } RINGS[] = {{0.14f, 0.68}, {0.3f, 0.34}, {RADIUS, 0}};
        constexpr std::uint32_t AROUND = 10;
        Surface disc;
        for (const auto& ring : RINGS)
            for (std::uint32_t i = 0; i < AROUND; ++i) {
                const double angle = TAU * i / AROUND;
                disc.places.push_back({ring.radius * float(std::sin(angle)), 0, ring.radius * float(std::cos(angle))});
                disc.colors.push_back(Color{0, 0, 0, ring.dark});
            }
        for (std::uint32_t i = 0; i < AROUND; ++i) {
            const std::uint32_t next = (i + 1) % AROUND;
            if (i > 0 && next > 0)
                disc.indices.insert(disc.indices.end(), {0, next, i});
            for (std::uint32_t ring : {0u, AROUND})
                for (std::uint32_t corner : {i, next, next + AROUND, i, next + AROUND, i + AROUND})
                    disc.indices.push_back(ring + corner);
        }
        disc.normals.resize(disc.places.size(), UP);
        disc.material = share<Material>();
        disc.material->hook = &SHADE;
        disc.material->blend = Material::MULTIPLY;
        disc.material->is_unshaded = true;
        disc.material->sides = Material::BOTH;
        disc.material->order = -1; // below smoke, or it would show who stands in there
        return share<Mesh>(std::move(disc));
    }();
    return mesh;
}

GroundShade::GroundShade() : MeshInstance("Bodenschatten", disc_on_the_ground())
{
    position.y = 0.035f;
    shadow = NONE;
    to = 30;
    fade = 10;
}

InstancedMesh::Instance ground_shade(const ShadeOf& thing, const Transform& place)
{
    const Vector3 size = thing.box.size(), middle = thing.box.middle();
    const float beyond = std::min(size.x, size.z) * thing.reach;
    const Vector3 half = (size + Vector3{beyond, 0, beyond}) * (0.5f / RADIUS);
    const float tall = place.scale().y;
    return {.place = place * Transform::of({middle.x, 0.015f, middle.z}, {}, {half.x, 1, half.z}),
        .tint = Color{1, 1, 1, thing.dark},
        .numbers = {0.004f, thing.from * tall, thing.to * tall}};
}

Owned<InstancedMesh> ground_shades(std::vector<InstancedMesh::Instance> shades)
{
    auto out = make<InstancedMesh>("", disc_on_the_ground());
    out->set(std::move(shades));
    out->shadow = Visual::NONE;
    out->to = 60;
    out->fade = 20;
    return out;
}
