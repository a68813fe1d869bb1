#include "game/maps/town/far_woods.h"

#include "game/core/map_object.h"
#include "game/maps/town/plant_rule.h"
#include "math/placing.h"
#include "math/polygon.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "models/material.h"
#include "render/mesh_instance.h"

#include <cmath>
#include <map>

namespace {

constexpr double SPACING = 9.5, CELL = 32; // metres
constexpr float FROM = 125, FADE = 25;     // a little inside of where the last real trees stand

// Boughs in light and shade, and twigs instead of a smooth edge.
const SurfaceHook CROWNS{"far_woods", "", R"(
void surface(inout Surface s)
{
#ifndef DEPTH_ONLY
    vec3 p = v_place;
    vec4 boughs = noise(vec2(p.x + 0.7 * p.y, p.z - 0.6 * p.y) * 0.09), twigs = noise(vec2(p.x - p.y, p.z + p.y) * 0.37);
    s.normal = normalize(s.normal + 0.9 * (boughs.xyz - 0.5) + 0.9 * (twigs.xyz - 0.5));
    s.albedo *= (0.35 + 0.75 * boughs.y) * (0.55 + 0.7 * twigs.x);
    s.rough = 1.0;
    if (weather_snow() > 0.0)
        lay_snow(s, 0.75 * smoothstep(0.2, 0.9, s.normal.y) * weather_snow());
#endif
})"};

// A crown of a metre's radius and height.
Shared<Mesh> crown()
{
    struct Ring {
        float radius, height;
        Color color;
    };
    constexpr Ring RINGS[] = {{0.85f, 0.02f, {0.10, 0.13, 0.06}}, {1.0f, 0.48f, {0.24, 0.33, 0.13}},
        {0.62f, 0.86f, {0.38, 0.49, 0.19}}, {0, 1, {0.43, 0.55, 0.22}}};
    constexpr int SIDES = 6;
    Surface surface;
    auto corner = [](const Ring& ring, int side) {
        const double turn = TAU * side / SIDES;
        return Vector3{float(std::cos(turn)) * ring.radius, ring.height, float(std::sin(turn)) * ring.radius};
    };
    for (std::size_t i = 0; i + 1 < std::size(RINGS); ++i)
        for (int side = 0; side < SIDES; ++side) {
            const Ring &low = RINGS[i], &high = RINGS[i + 1];
            const Vector3 a = corner(low, side), b = corner(low, side + 1), c = corner(high, side + 1),
                          d = corner(high, side);
            surface.add_triangle(a, b, c);
            std::vector<Color> colors{low.color, low.color, high.color};
            if (high.radius > 0) {
                surface.add_triangle(a, c, d);
                colors.insert(colors.end(), {low.color, high.color, high.color});
            }
            surface.colors.resize(surface.places.size() - colors.size());
            surface.colors.insert(surface.colors.end(), colors.begin(), colors.end());
        }
    surface.make_normals();
    auto leaves = share<Material>();
    leaves->name = "Wald";
    leaves->roughness = 1;
    leaves->hook = &CROWNS;
    surface.material = std::move(leaves);
    return share<Mesh>(std::move(surface));
}

} // namespace

void add_far_woods(Node& world, const Array& outlines)
{
    if (!world.has_display())
        return;
    const Shared<Mesh> mesh = crown();
    std::map<Square, std::vector<InstancedMesh::Instance>> cells;
    for (const Value& value : outlines) {
        const Array numbers = value.array();
        Outline outline;
        for (int i = 0; i + 1 < numbers.size(); i += 2)
            outline.push_back({numbers[i].number(), numbers[i + 1].number()});
        for (auto [i, k] : squares_in(bounds_of(outline), SPACING)) {
            const Vector2 grid{double(i), double(k)};
            const Vector2 at = (grid + Vector2{PlantRule::hash(grid, 1), PlantRule::hash(grid, 2)} * 0.8) * SPACING;
            if (!contains(outline, at))
                continue;
            const double roll = PlantRule::hash(grid, 3), stand = PlantRule::noise(at, 70, 4);
            const bool is_fir = roll < 0.5 * stand;
            const float wide = float((is_fir ? 3.6 : 5.4) + 1.6 * roll),
                        tall = float((is_fir ? 11.5 : 8.5) + 3.5 * PlantRule::hash(grid, 5));
            cells[square_at(at, CELL)].push_back(
                {.place = Transform::of(lifted(at, GROUND_Y), {0, float(roll * TAU), 0}, {wide, tall, wide}),
                    .tint = is_fir ? Color{0.55, 0.72, 0.66} : Color{0.82, 0.92, 0.8}.mixed({1, 0.98, 0.85}, roll)});
        }
    }
    for (auto& [cell, trees] : cells) {
        InstancedMesh& copies = world.add<InstancedMesh>("", mesh);
        copies.set(std::move(trees));
        copies.from = FROM;
        copies.fade = FADE;
        copies.shadow = Visual::NONE;
    }
}
