#include "game/maps/houses/garden_works.h"

#include "game/maps/city/finish.h"
#include "game/maps/houses/house_materials.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/shapes.h"

#include <algorithm>
#include <cmath>

namespace {

using Works = GardenWorks;

constexpr Color PLASTER{0.94, 0.94, 0.92};
constexpr float SMALL = 0.9f, SMALL_TO = 60; // metres

const SurfaceHook SLABS{"slabs", "", R"(
uniform vec4 joint; // colour
uniform vec4 stone; // length, width, how much later every second row begins; above 0: it stays dry

void surface(inout Surface s)
{
    vec3 n = abs(v_local_normal);
    vec2 p = n.y > 0.7 ? v_local.zx : vec2(n.x > n.z ? v_local.z : v_local.x, v_local.y), pixel = fwidth(p);
    float detail = clamp(1.0 - length(pixel) * 40.0, 0.0, 1.0);
    vec2 cell = p / stone.xy;
    cell.x += stone.z * mod(floor(cell.y), 2.0);
    vec2 edge = min(fract(cell), 1.0 - fract(cell)) * stone.xy;
    s.albedo *= 1.0 + (hash(floor(cell)) - 0.5) * 0.08 + (hash(floor(p * 90.0)) - 0.5) * 0.064 * detail;
    float gap = clamp((0.01 - min(edge.x, edge.y)) / max(pixel.x, pixel.y) + 0.5, 0.0, 1.0);
    s.albedo = mix(s.albedo, joint.rgb, gap * max(detail, 0.3));
    s.rough = 0.8;
    if (stone.w > 0.0)
        return;
    s.albedo *= 1.0 - 0.35 * weather_wet();
    s.rough = mix(0.8, 0.4, weather_wet());
    if (weather_snow() > 0.0 && n.y > 0.7)
        lay_snow(s, 0.9 * smoothstep(0.0, 0.35, weather_snow() * 1.2 - noise(v_place.xz * 0.17).x * 0.5));
})"};

// Rows of tiles down the canopy, a few of them mossy.
const SurfaceHook TILES{"canopy_tiles", "", R"(
uniform vec4 moss;

void surface(inout Surface s)
{
    vec2 tile = vec2(v_local.z / 0.3, v_local.x / 0.322), own = floor(tile); // a row is 0.33 m down the slope
    float wave = 0.84 + 0.16 * sin(fract(tile.x) * 6.2832), lap = smoothstep(0.78, 1.0, fract(tile.y));
    float age = hash(own);
    s.albedo *= wave * (1.0 - lap * 0.35) * (0.88 + age * 0.2);
    s.albedo = mix(s.albedo, moss.rgb, smoothstep(0.6, 1.0, age) * 0.25) * (1.0 - 0.35 * weather_wet());
    s.rough = mix(0.85, 0.4, weather_wet());
    if (weather_snow() > 0.0 && s.normal.y > 0.7)
        lay_snow(s, 0.9 * smoothstep(0.0, 0.35, weather_snow() * 1.2 - noise(v_place.xz * 0.17).x * 0.5));
})"};

// Split logs, their ends towards whoever stands before the pile.
const SurfaceHook FIREWOOD_ENDS{"firewood", "", R"(
void surface(inout Surface s)
{
    vec3 n = abs(v_local_normal);
    vec2 p = n.z > 0.7 ? v_local.xy : n.x > 0.7 ? v_local.zy : v_local.zx;
    float detail = clamp(1.0 - length(fwidth(p)) * 14.0, 0.0, 1.0);
    if (n.z < 0.7) {
        float log_number = floor(p.y / 0.13), across = fract(p.y / 0.13) * 2.0 - 1.0;
        float bark = noise(vec2(p.x * 0.4, p.y * 2.0 + log_number * 0.37)).y;
        s.albedo = vec3(0.13, 0.085, 0.055) * (0.6 + 0.8 * bark) * mix(1.0, 1.15 - across * across, detail);
        return;
    }
    vec2 cell = p / vec2(0.15, 0.13);
    cell.x += 0.5 * mod(floor(cell.y), 2.0);
    vec2 number = floor(cell), middle = (fract(cell) - 0.5) * vec2(0.15, 0.13);
    float own = hash(number);
    float away = length(middle) + (noise(middle * 3.0 + own).x - 0.5) * 0.02, size = 0.058 + 0.012 * own;
    vec3 wood = mix(vec3(0.42, 0.27, 0.14), vec3(0.62, 0.46, 0.28), own) * (0.88 + 0.12 * sin(away * 520.0) * detail);
    vec3 end = mix(wood, vec3(0.10, 0.065, 0.045), smoothstep(size - 0.012, size - 0.004, away));
    s.albedo = mix(vec3(0.24, 0.16, 0.09), mix(end, vec3(0.012), smoothstep(size, size + 0.006, away)), max(detail, 0.2));
})"};

constexpr struct {
    Color color, joint;
    float length, width, shift;
    bool is_dry = false;
} SLAB_ROWS[] = {
    {{0.68, 0.34, 0.22}, {0.5, 0.44, 0.38}, 0.3f, 0.3f, 0, true},
    {{0.88, 0.85, 0.77}, {0.6, 0.58, 0.54}, 0.3f, 0.3f, 0, true},
    {{0.74, 0.74, 0.72}, {0.5, 0.5, 0.49}, 0.8f, 0.6f, 0.25f},
    {{0.42, 0.42, 0.43}, {0.3, 0.3, 0.3}, 0.5f, 0.5f, 0},
    {{0.84, 0.82, 0.76}, {0.62, 0.6, 0.56}, 0.4f, 0.4f, 0.25f},
};

// From GRANITE on.
constexpr struct {
    Color color;
    float roughness;
} PAINTS[] = {
    {{0.62, 0.62, 0.6}, 0.8f},
    {{0.66, 0.68, 0.69}, 0.8f},
    {{0.95, 0.95, 0.94}, 0.5f},
    {{0.18, 0.18, 0.19}, 0.6f},
    {{0.2, 0.2, 0.2}, 1},
    {{0.78, 0.79, 0.8}, 0.3f},
    {{0.45, 0.46, 0.48}, 0.9f},
    {{0.95, 0.6, 0.72}, 0.4f},
    {{0.85, 0.9, 0.1}, 0.5f},
    {{0.72, 0.4, 0.27}, 0.9f},
    {{0.45, 0.45, 0.2}, 0.6f},
    {{0.55, 0.25, 0.17}, 0.9f},
    {{0.3, 0.2, 0.13}, 0.9f},
    {{0.38, 0.22, 0.15}, 0.8f},
    {{0.6, 0.66, 0.72}, 0.5f},
    {{0.2, 0.3, 0.45}, 0.5f},
    {{0.2, 0.34, 0.11}, 0.95f},
    {{0.08, 0.35, 0.8}, 0.5f},
    {{0.7, 0.04, 0.06}, 0.7f},
};
static_assert(std::size(PAINTS) == Works::STUFFS - Works::GRANITE);

// Legs and arms have a twin on the other side.
constexpr struct {
    Vector3 size, middle;
    Works::Stuff stuff;
    float tilt = 0;
} CHAIR[] = {
    {{0.5f, 0.03f, 0.46f}, {0, 0.42f, 0}, Works::CHAIR_FABRIC},
    {{0.5f, 0.72f, 0.03f}, {0, 0.8f, 0.28f}, Works::CHAIR_FABRIC, 0.35f},
    {{0.36f, 0.1f, 0.1f}, {0, 1.12f, 0.4f}, Works::CHAIR_FABRIC, 0.35f},
    {{0.03f, 0.45f, 0.03f}, {0.27f, 0.22f, -0.2f}, Works::CHAIR_FRAME},
    {{0.03f, 0.45f, 0.03f}, {0.27f, 0.22f, 0.2f}, Works::CHAIR_FRAME},
    {{0.05f, 0.03f, 0.5f}, {0.27f, 0.62f, 0}, Works::CHAIR_FRAME},
    {{0.03f, 0.8f, 0.03f}, {0.27f, 0.8f, 0.3f}, Works::CHAIR_FRAME, 0.35f},
};

Shared<Material> slab_material(Works::Stuff stuff)
{
    const auto& row = SLAB_ROWS[stuff];
    auto made = share<Material>();
    made->name = "Platten";
    made->albedo = row.color;
    made->hook = &SLABS;
    made->set("joint", row.joint);
    made->set("stone", row.length, row.width, row.shift, row.is_dry);
    return made;
}

} // namespace

GardenWorks::GardenWorks(Node& garden) : parts(garden), _roofed(garden.has_display()) {}

void GardenWorks::add_box(Vector3 size, const Transform& middle, Stuff stuff, Body body)
{
    if (body == SOLID)
        parts.solid.add_box(size, middle);
    if (parts.is_seen)
        add(make_box(size), middle, stuff);
}

void GardenWorks::add(const Surface& surface, const Transform& place, Stuff stuff)
{
    if (!parts.is_seen)
        return;
    const Vector3 size = surface.bounds().size();
    const bool is_small = std::max({size.x, size.y, size.z}) < SMALL;
    StaticBatch::Look seen = look(stuff);
    if (is_small) {
        seen.to = SMALL_TO;
        seen.fade = 5;
    }
    (has_roof ? _roofed : is_small ? parts.details : parts.seen).add(surface, place, seen);
}

void GardenWorks::add_slope(Vector3 from, Vector3 to, float width, float thickness, Stuff stuff, Body body)
{
    add_box({width, thickness, from.distance(to)}, slope_between(from, to, thickness), stuff, body);
}

void GardenWorks::add_ramp(Vector3 from, Vector3 to, float width)
{
    parts.solid.add_box({width, 0.1f, from.distance(to)}, slope_between(from, to, 0.1f));
}

void GardenWorks::add_pipe(Vector3 from, Vector3 to, float radius, Stuff stuff)
{
    add(make_cylinder(radius, radius, from.distance(to), 8), rod_between(from, to), stuff);
}

void GardenWorks::add_round(Vector3 foot, float height, float bottom, float top, Stuff stuff, int around)
{
    add(make_cylinder(bottom, top, height, around), Transform::at(foot + UP * (height / 2)), stuff);
}

void GardenWorks::add_plant(const char* file, Vector3 foot, Vector3 scale, Color tint)
{
    parts.copies.add(
        file, Transform::of(foot, {0, foot.x * 7 + foot.z * 3, 0}, scale), {.tint = tint, .vegetation = 1});
}

void GardenWorks::add_pot(Vector3 foot, float radius, float height, Vector2 plant)
{
    add_round(foot, height, radius * 0.75f, radius, TERRACOTTA);
    const char* const file = "Strauch/Bush-04.glb";
    const auto wide = float(plant.x / 1.34), high = float(plant.y / 1.44);
    const Vector3 scale{wide, high, wide}, soil = foot + UP * (height * 0.8f);
    if (!has_roof)
        return add_plant(file, soil, scale);
    const Shared<const Model> bush = parts.is_seen ? Model::load(std::string("objects/") + file) : nullptr;
    if (!bush || bush->materials.empty())
        return;
    if (!_house_plant) {
        _house_plant = share<Material>(*bush->materials[0]);
        _house_plant->hook = nullptr;
    }
    _roofed.add(*bush, Transform::of(soil, {0, foot.x * 7, 0}, scale), {.material = _house_plant, .to = SMALL_TO});
}

void GardenWorks::add_chair(Vector3 foot, float turn)
{
    const Transform place = Transform::of(foot, {0, turn, 0});
    for (const auto& part : CHAIR)
        for (float side : {-1.0f, 1.0f})
            if (side > 0 || part.middle.x > 0)
                add_box(part.size,
                    place * Transform::of({side * part.middle.x, part.middle.y, part.middle.z}, {part.tilt, 0, 0}),
                    part.stuff);
    parts.walk.add_box({0.6f, 1.1f, 0.65f}, place * Transform::at({0, 0.55f, 0.05f}));
}

Shared<Material> GardenWorks::_material(Stuff stuff) const
{
    if (stuff <= PALE_SLABS)
        return slab_material(stuff);
    switch (stuff) {
    case ROOF_TILES: {
        auto tiles = share<Material>(Material{.name = "Vordach", .albedo = {0.5, 0.27, 0.19}});
        tiles->hook = &TILES;
        tiles->set("moss", Color{0.22, 0.24, 0.16});
        return tiles;
    }
    case GRAVEL: return material_of({{1.5, 1.5, 1.55}, 0.9f, "textures/granit.jpg", 1.7f});
    case SOIL: return material_of({{0.64, 0.67, 0.77}, 1, "textures/waldboden.jpg", 0.6f});
    case GLASS:
    case GLASS_DOOR:
    case MILK_GLASS:
    case FROSTED: {
        Shared<Material> glass = stuff == MILK_GLASS ? material_of({{0.93, 0.95, 0.96, 0.6}, 0.3f})
            : stuff == FROSTED                       ? material_of({{0.85, 0.88, 0.9, 0.8}, 0.4f})
                               : material_of({{0.62, 0.74, 0.8, stuff == GLASS ? 0.16 : 0.22}, 0.05f});
        glass->blend = Material::ALPHA;
        glass->sides = Material::BOTH;
        glass->specular = 0.9f;
        return glass;
    }
    case METAL: return material_of({{0.72, 0.74, 0.76}, 0.35f, nullptr, 0, 0.6f});
    case STEEL: return material_of({{0.78, 0.79, 0.8}, 0.3f, nullptr, 0, 0.8f});
    case WATER: {
        auto water = share<Material>(*map_material(parts.map, "water"));
        water->albedo = {0.3, 0.62, 0.78};
        water->switches = "SHALLOW";
        return water;
    }
    case UMBRELLA: {
        Shared<Material> cloth = material_of({{0.9, 0.87, 0.82}});
        cloth->sides = Material::BOTH;
        return cloth;
    }
    default: {
        auto made = share<Material>();
        made->hook = &FIREWOOD_ENDS;
        return made;
    }
    }
}

StaticBatch::Look GardenWorks::look(Stuff stuff)
{
    if (!parts.is_seen)
        return {};
    StaticBatch::Look& known = _looks[stuff];
    if (known.material)
        return known;
    if (stuff >= GRANITE) {
        const auto& paint = PAINTS[stuff - GRANITE];
        return known = {.material = share<Material>(Material{.roughness = paint.roughness}), .tint = paint.color};
    }
    if (stuff == FACADE)
        return known = HouseMaterials(parts.map, HouseMaterials::OFF).plaster(PLASTER, 2.85);
    known.material = _material(stuff);
    if (stuff <= PALE_SLABS || stuff == GLASS || stuff == GLASS_DOOR || stuff == WATER)
        known.shadow = Visual::NONE;
    return known;
}

void GardenWorks::place()
{
    parts.place();
    _roofed.place_in(parts.map, "Unter Dach");
}
