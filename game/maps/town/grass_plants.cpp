#include "game/maps/town/grass_plants.h"

#include "base/random.h"
#include "game/maps/town/map_materials.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/mesh.h"
#include "models/shapes.h"
#include "models/texture.h"

#include <cmath>

namespace {

// The higher a blade, the further the wind moves it; gusts run over the meadow. Only tufts look out of the snow.
const SurfaceHook SWAY{"grass_sway", R"(
uniform vec4 calm;

void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float gust = sin(seconds() * 1.3 + world.x * 0.23 + world.z * 0.17) + 0.5 * sin(seconds() * 3.1 + world.x * 1.9 - world.z * 1.3);
    world.xz += vec2(0.8, 0.6) * gust * local.y * (0.05 + 0.22 * weather_wind()) * (1.0 - calm.x);
    world.y -= 0.1 * smoothstep(0.2, 0.9, weather_snow());
})",
    ""};

const SurfaceHook EARTH{"meadow_earth", "", R"(
void surface(inout Surface s)
{
    vec2 p = v_place.xz;
    vec4 wide = noise(p * 0.11), near = noise(p * 0.83), crumbs = noise(p * 3.7);
    vec3 moss = vec3(0.075, 0.115, 0.022) * (0.7 + 0.6 * near.x), soil = vec3(0.085, 0.062, 0.036) * (0.7 + 0.6 * crumbs.y);
    s.albedo = mix(moss, soil, smoothstep(0.52, 0.72, 0.6 * near.y + 0.4 * wide.z)) * (0.8 + 0.4 * crumbs.x);
    s.albedo *= 1.0 - 0.4 * weather_wet();
    s.rough = 1.0;
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * smoothstep(0.8 * wide.x, 0.8 * wide.x + 0.2, weather_snow()));
})"};

// Moss grows on what looks up, and in patches down the sides.
const SurfaceHook STONE{"meadow_stone", "", R"(
uniform vec4 moss; // how much of it

void surface(inout Surface s)
{
    vec4 wide = noise(v_place.xz * 0.9 + v_place.y * 0.6), crumbs = noise(v_place.xz * 5.3 + v_place.y * 3.1);
    float grown = 0.25 * s.normal.y + 0.5 * wide.x + 0.25 * crumbs.y;
    vec3 green = vec3(0.075, 0.115, 0.022) * (0.5 + crumbs.x);
    s.albedo = mix(s.albedo, green, smoothstep(1.07 - moss.x, 1.17 - moss.x, grown));
    s.albedo *= 1.0 - 0.35 * weather_wet();
    s.rough = mix(s.rough, min(s.rough, 0.5), weather_wet());
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * weather_snow() * smoothstep(0.45, 0.65, s.normal.y));
})"};

struct Blades {
    int count;
    double height, spread, width, bend;
};

void add_blades(Surface& plant, const Blades& kind, Random& random)
{
    for (int i = 0; i < kind.count; ++i) {
        const double angle = random.real(0, TAU), out = kind.spread * std::sqrt(random.share());
        const double height = kind.height * random.real(0.6, 1.1), bend = kind.bend * height * random.real(0.3, 1.2);
        const double own = random.real(0, TAU), half = kind.width / 2;
        auto at = [&](double along, double up, double across) {
            return Vector3{static_cast<float>(std::cos(angle) * (out + along) - std::sin(own) * across),
                static_cast<float>(up), static_cast<float>(std::sin(angle) * (out + along) + std::cos(own) * across)};
        };
        const Color tip = Color{0.30, 0.43, 0.13}.mixed({0.44, 0.50, 0.19}, random.share());
        const Color foot = tip.darkened(0.35);
        const Vector3 left = at(0, 0, -half), right = at(0, 0, half), end = at(bend, height, 0);
        const auto first = static_cast<std::uint32_t>(plant.places.size());
        if (kind.height < 0.15) {
            plant.places.insert(plant.places.end(), {left, end, right});
            plant.colors.insert(plant.colors.end(), {foot, tip, foot});
            plant.indices.insert(plant.indices.end(), {first, first + 1, first + 2});
            continue;
        }
        const Vector3 a = at(bend * 0.3, height * 0.55, -half * 0.8), b = at(bend * 0.3, height * 0.55, half * 0.8);
        const Color middle = foot.mixed(tip, 0.6);
        plant.places.insert(plant.places.end(), {left, a, right, b, end});
        plant.colors.insert(plant.colors.end(), {foot, middle, foot, middle, tip});
        for (int corner : {0, 1, 2, 2, 1, 3, 1, 4, 3})
            plant.indices.push_back(first + static_cast<std::uint32_t>(corner));
    }
    plant.normals.assign(plant.places.size(), UP); // lit like the ground below
}

void add_heads(Surface& plant, Color petals, int count, double height, Random& random)
{
    for (int i = 0; i < count; ++i) {
        const double angle = random.real(0, TAU), out = random.real(0.02, 0.09);
        const float top = static_cast<float>(height * random.real(0.75, 1.1));
        const Vector3 foot{
            static_cast<float>(std::cos(angle) * out * 0.4), 0, static_cast<float>(std::sin(angle) * out * 0.4)};
        const Vector3 head{static_cast<float>(std::cos(angle) * out), top, static_cast<float>(std::sin(angle) * out)};
        const Color green{0.30, 0.42, 0.16};
        plant.add_triangle(foot - Vector3{0.002f, 0, 0}, head, foot + Vector3{0.002f, 0, 0}, green);
        constexpr float R = 0.017f;
        const Vector3 x{R, 0.004f, 0}, z{0, -0.004f, R};
        plant.add_quad(head - x - z, head - x + z, head + x + z, head + x - z, petals);
        const Vector3 up = UP * 0.003f, small_x = x * 0.4f, small_z = z * 0.4f;
        plant.add_quad(head + up - small_x - small_z, head + up - small_x + small_z, head + up + small_x + small_z,
            head + up + small_x - small_z, {0.85, 0.62, 0.10});
    }
    plant.normals.assign(plant.places.size(), UP);
    plant.texture_places.clear();
}

Shared<Mesh> stone(float size, Shared<Material> material, Random& random)
{
    Surface ball = make_ball({size, size * 0.62f, size * 0.85f}, size < 0.5f ? 6 : 10, size < 0.5f ? 4 : 7);
    for (Vector3& place : ball.places) { // equal corners move alike
        const float bump = std::sin(place.x * 7 / size + place.y * 4 / size) * std::cos(place.z * 5 / size) * 0.16f;
        place = place * (1 + bump);
    }
    ball.normals.clear();
    ball.colors.assign(ball.places.size(), WHITE.darkened(random.real(0, 0.15)));
    ball.material = std::move(material);
    return share<Mesh>(std::move(ball));
}

Vector3 around(double angle, double out, double up)
{
    return {float(std::cos(angle) * out), float(up), float(std::sin(angle) * out)};
}

// Lit like a small bush: brighter towards the sun, darker behind.
void round_off(Surface& plant)
{
    plant.normals.clear();
    for (const Vector3& place : plant.places)
        plant.normals.push_back(normalized({place.x, 0.35f, place.z}));
    plant.texture_places.clear();
}

// Fronds that rise and hang over, with leaflets to both sides.
Surface fern(int fronds, double height, Random& random)
{
    constexpr int PARTS = 17;
    Surface plant;
    for (int i = 0; i < fronds; ++i) {
        const double angle = (i + random.real(-0.3, 0.3)) * TAU / fronds, top = height * random.real(0.75, 1.1);
        const double reach = top * random.real(1.1, 1.5);
        const Color green = Color{0.16, 0.31, 0.09}.mixed({0.27, 0.40, 0.13}, random.share());
        const auto at
            = [&](double share) { return around(angle, 0.03 + reach * share, top * std::sin(share * 2.3) * 1.05); };
        const Vector3 aside = around(angle + PI / 2, 1, 0);
        for (int part = 1; part < PARTS; ++part) {
            const double share = double(part) / PARTS, next = share + 0.75 / PARTS;
            const float length = float(top * 0.42 * std::sin(PI * std::min(0.15 + share * 0.85, 1.0)));
            const Vector3 foot = at(share), end = at(next);
            for (const float side : {-1.f, 1.f}) {
                const Vector3 tip
                    = (foot + end) * 0.5f + aside * (side * length) + (end - foot) * 1.1f - UP * (length * 0.25f);
                side < 0 ? plant.add_triangle(foot, tip, end, green.darkened(0.25 * (1 - share)))
                         : plant.add_triangle(end, tip, foot, green.darkened(0.25 * (1 - share)));
            }
        }
    }
    round_off(plant);
    return plant;
}

// Round leaves like umbrellas, each on its stalk.
Surface butterbur(int leaves, double height, Random& random)
{
    constexpr int CORNERS = 11;
    Surface plant;
    for (int i = 0; i < leaves; ++i) {
        const double angle = (i + random.real(-0.3, 0.3)) * TAU / leaves, out = random.real(0.12, 0.34);
        const double top = height * random.real(0.5, 1.05), radius = random.real(0.15, 0.27);
        const Color green = Color{0.24, 0.37, 0.14}.mixed({0.33, 0.45, 0.19}, random.share());
        const Vector3 foot = around(angle, out * 0.2, 0), middle = around(angle, out, top - 0.03);
        const Vector3 thick = around(angle + PI / 2, 0.008, 0);
        plant.add_triangle(foot - thick, middle, foot + thick, {0.42, 0.36, 0.24});
        const auto edge = [&](int corner) { // with a notch at the stalk, leaning outwards
            const double turn = angle + PI + 0.25 + (TAU - 0.5) * corner / CORNERS;
            const double wave = 1 + 0.08 * std::sin(corner * 2.6);
            return middle + around(turn, radius * wave, 0.05 - 0.3 * radius * std::cos(turn - angle));
        };
        for (int corner = 0; corner < CORNERS; ++corner)
            plant.add_triangle(middle, edge(corner), edge(corner + 1), green.darkened(corner % 2 * 0.12));
    }
    round_off(plant);
    return plant;
}

// Fallen long ago: moss grows on its upper side.
Surface dead_log(float length, float radius, Random& random)
{
    Surface log;
    log.add(
        make_cylinder(radius, radius * 0.8f, length, 9), Transform::of({0, radius * 0.75f, 0}, {float(PI / 2), 0, 0}));
    const float stub = length * 0.3f;
    log.add(make_cylinder(radius * 0.3f, radius * 0.15f, stub, 6),
        Transform::of({radius * 1.1f, radius * 1.5f, length * 0.12f}, {0.4f, 0, -0.9f}));
    log.colors.clear();
    for (std::size_t i = 0; i < log.places.size(); ++i) {
        const double moss = smooth_step(0.1, 0.8, log.normals[i].y) * random.real(0.8, 1);
        log.colors.push_back(Color{1.0, 0.92, 0.82}.mixed({0.6, 0.85, 0.3}, moss));
        TexturePlace& place = log.texture_places[i];
        place = {0.01f + 0.23f * place.u, place.v * length}; // the first of four barks in its picture
    }
    return log;
}

} // namespace

GrassPlants::GrassPlants()
{
    Random random(4711);
    leaf = share<Material>();
    leaf->name = "Gras";
    leaf->sides = Material::BOTH;
    leaf->is_leaf = true;
    leaf->roughness = 1;
    leaf->hook = &SWAY;
    rock = share<Material>();
    rock->name = "Fels";
    rock->albedo = {0.73, 0.73, 0.72}; // half of its light
    rock->picture = Texture::load("textures/granit.jpg");
    rock->mapping = Material::FROM_OWN_AXES;
    rock->hook = &STONE;
    rock->set("moss", 0.5f);
    trodden_rock = share<Material>(*rock);
    trodden_rock->albedo = {0.98, 0.97, 0.93};
    trodden_rock->set("moss", 0.05f);

    constexpr Blades LAWNS[] = {{15, 0.10, 0.17, 0.020, 0.5}, {14, 0.085, 0.18, 0.022, 0.8}};
    constexpr Blades TUFTS[]
        = {{13, 0.34, 0.06, 0.010, 0.45}, {11, 0.26, 0.08, 0.012, 0.7}, {15, 0.42, 0.05, 0.008, 0.35}};
    constexpr Color PETALS[] = {{0.93, 0.93, 0.90}, {0.62, 0.42, 0.78}};
    auto plant = [&](Plant which, const Blades& blades, const Color* petals) {
        Surface surface;
        add_blades(surface, blades, random);
        if (petals)
            add_heads(surface, *petals, 4, blades.height, random);
        surface.material = leaf;
        meshes[which] = share<Mesh>(std::move(surface));
    };
    plant(LAWN, LAWNS[0], nullptr);
    plant(LAWN_2, LAWNS[1], nullptr);
    plant(TUFT, TUFTS[0], nullptr);
    plant(TUFT_2, TUFTS[1], nullptr);
    plant(TUFT_3, TUFTS[2], nullptr);
    plant(FLOWER, TUFTS[1], &PETALS[0]);
    plant(FLOWER_2, TUFTS[0], &PETALS[1]);
    meshes[PEBBLE] = stone(0.4f, rock, random);
    meshes[BOULDER] = stone(0.9f, rock, random);
    meshes[BOULDER_2] = stone(0.7f, rock, random);
    earth = share<Material>();
    earth->name = "Erde";
    earth->hook = &EARTH;
    earth->depth_offset = 1;
    earth_edge = share<Material>(*earth);
    earth_edge->blend = Material::ALPHA;

    auto bark = share<Material>();
    bark->name = "Rinde";
    bark->picture = Texture::load("textures/rinde.jpg");
    bark->normal_map = Texture::load("textures/rinde_n.jpg");
    bark->hook = &OPEN_AIR;
    const auto grow = [&](Plant which, Surface surface, const Shared<Material>& material) {
        surface.material = material;
        meshes[which] = share<Mesh>(std::move(surface));
    };
    grow(FERN, fern(11, 0.55, random), leaf);
    grow(FERN_2, fern(8, 0.7, random), leaf);
    grow(BUTTERBUR, butterbur(7, 0.5, random), leaf);
    grow(BUTTERBUR_2, butterbur(5, 0.38, random), leaf);
    grow(LOG, dead_log(3.2f, 0.24f, random), bark);
    grow(LOG_2, dead_log(2.2f, 0.17f, random), bark);
}
