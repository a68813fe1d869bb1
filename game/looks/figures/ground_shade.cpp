#include "game/looks/figures/ground_shade.h"

#include "math/scalar.h"
#include "models/material.h"

#include <cmath>

// The lowest step multiplies finished colours instead of light: as much would be twice as dark.
static const SurfaceHook SHADE{"ground_shade", "", R"(
void surface(inout Surface s)
{
#ifdef DIRECT
    s.alpha *= 0.5;
#endif
})"};

static const Shared<Mesh>& disc_on_the_ground()
{
    static const Shared<Mesh> mesh = [] {
        constexpr struct {
            float radius;
            double dark;
        } RINGS[] = {{0.14f, 0.68}, {0.3f, 0.34}, {0.55f, 0}};
        constexpr std::uint32_t AROUND = 14;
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
