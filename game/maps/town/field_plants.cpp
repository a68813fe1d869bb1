#include "game/maps/town/field_plants.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/plant_rule.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/texture.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double TILE = 3, CROP_TILE = 1.5; // metres; small ones follow a field's edge
constexpr double CHECK_SECONDS = 0.3;
constexpr float FADE = 7;

// Short ones vanish in the snow, of tall ones the tips look out.
const SurfaceHook FIELD{"field_plants", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float gust = sin(seconds() * 1.1 + world.x * 0.19 + world.z * 0.13) + 0.4 * sin(seconds() * 2.7 + world.x * 1.3 - world.z * 0.9);
    world.xz += vec2(0.8, 0.6) * gust * local.y * (0.03 + 0.16 * weather_wind());
    world.y -= 0.32 * smoothstep(0.15, 0.8, weather_snow());
})",
    R"(
#ifdef MEADOW // grass has the colour of the ground from which it grows
uniform sampler2D land;
uniform vec4 land_area; // corner, size
#endif
void surface(inout Surface s)
{
#ifdef MEADOW
    vec3 ground = to_linear(texture(land, (v_place.xz - land_area.xy) / land_area.zw).rgb) * 0.477;
    const vec3 EYE = vec3(0.3, 0.6, 0.1);
    float light = dot(s.albedo, EYE);
    s.albedo = mix(ground, dot(ground, EYE) / max(light, 0.01) * s.albedo, 0.4) * (0.6 + 4.0 * light);
    s.albedo = mix(vec3(0.88, 0.85, 0.68) * ground, s.albedo, smoothstep(0.0, 0.7, 1.0 - 4.0 * v_texture.y)); // no edge at its foot
#endif
    s.albedo *= 1.0 - 0.35 * weather_wet();
})"};

Shared<Texture> leaf_picture(bool in_winter)
{
    Shared<Texture> picture = Texture::load(in_winter ? "textures/feld_winter.png" : "textures/feld.png");
    if (picture)
        picture->is_cut_out = true;
    return picture;
}

// What the plough has turned over.
const SurfaceHook EARTH{"field_earth", "", R"(
uniform sampler2D land;
uniform vec4 land_area;
void surface(inout Surface s)
{
    vec4 crumbs = texture(t_noise, 0.6 * v_place.xz, -1.0);
    s.albedo = to_linear(texture(land, (v_place.xz - land_area.xy) / land_area.zw).rgb) * (0.26 + 0.3 * crumbs.w) * (1.0 - 0.4 * weather_wet());
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * smoothstep(0.8 * crumbs.y, 0.8 * crumbs.y + 0.2, weather_snow()));
})"};

// Places in the picture, two in a row.
enum Card { GRASS, EARS, MAIZE_ROW, BEET_ROW, RAPE_ROW, FERN, BRAMBLE, LITTER, POPPY };

void add_card(Surface& plants, Card card, Vector2 middle, double turn, float width, float height, bool lies = false,
    float lean = 0)
{
    constexpr float EDGE = 1.0f / 512, ROWS = 5;
    const Vector2 half = Vector2{std::cos(turn), std::sin(turn)} * (width / 2);
    const Vector3 foot = lifted(middle, lies ? 0.025f : -0.03f), aside{float(half.x), 0, float(half.y)},
                  back = Vector3{-aside.z, 0, aside.x} * (2 / width),
                  up = lies ? back * height : UP * height + back * lean;
    const float left = float(card % 2) / 2 + EDGE, right = left + 0.5f - 2 * EDGE;
    const float top = float(card / 2) / ROWS + EDGE, bottom = top + 1 / ROWS - 2 * EDGE;
    const auto first = static_cast<std::uint32_t>(plants.places.size());
    plants.places.insert(plants.places.end(), {foot - aside, foot - aside + up, foot + aside + up, foot + aside});
    plants.texture_places.insert(
        plants.texture_places.end(), {{left, bottom}, {left, top}, {right, top}, {right, bottom}});
    const Color low = lies ? WHITE : card == GRASS ? Color{0.84, 0.84, 0.84} : Color{0.62, 0.62, 0.62};
    plants.colors.insert(plants.colors.end(), {low, WHITE, WHITE, low});
    for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
        plants.indices.push_back(first + corner);
}

// In rows along x, which go on in the next tile. What is tall enough to look through is turned to and fro.
void add_rows(Surface& plants, Card card, double apart, float height, bool is_tall, Random& random)
{
    const float length = is_tall ? 0.75f : 1.5f;
    for (double z = apart / 2 - CROP_TILE / 2; z < CROP_TILE / 2; z += apart)
        for (double x = length / 2 - CROP_TILE / 2; x < CROP_TILE / 2; x += length) {
            const double turn
                = is_tall ? random.real(0.3, 1.1) * (random.chance(0.5) ? 1 : -1) : random.real(-0.04, 0.04);
            add_card(plants, card, {x + is_tall * random.real(-0.1, 0.1), z}, turn + random.chance(0.5) * PI,
                length * (is_tall ? 1.1f : 1), height * float(random.real(0.82, 1.12)));
        }
}

void add_furrows(Surface& earth, Random& random)
{
    constexpr float APART = 0.6f, HALF = float(TILE / 2);
    for (float z = APART / 2 - HALF; z < HALF; z += APART) {
        const float crest = z + float(random.real(-0.08, 0.08)), top = float(random.real(0.13, 0.17)), foot = -0.02f;
        const Vector3 a{-HALF, top, crest}, b{HALF, top, crest};
        for (const float side : {-0.5f, 0.5f}) {
            const Vector3 c{-HALF, foot, z + side * APART}, d{HALF, foot, z + side * APART};
            side > 0 ? earth.add_quad(c, a, b, d) : earth.add_quad(a, c, d, b);
        }
    }
}

// Anyhow, evenly enough to leave no gaps. `crossed` ones are seen from all sides.
void add_clumps(Surface& plants, Card card, int count, float width, float height, bool is_crossed, Random& random)
{
    for (int i = 0; i < count; ++i) {
        const Vector2 at = Vector2{std::fmod(0.5 + i * 0.7549, 1) - 0.5, std::fmod(0.5 + i * 0.5698, 1) - 0.5} * TILE;
        const double turn = random.real(0, TAU);
        const float size = float(random.real(0.75, 1.2));
        add_card(plants, card, at, turn, width * size, height * size);
        if (is_crossed)
            add_card(plants, card, at, turn + PI / 2 + random.real(-0.3, 0.3), width * size, height * size);
    }
}

// Like shuttlecocks, old ones and young ones: fronds that lean out on all sides.
void add_ferns(Surface& plants, int count, Random& random)
{
    for (int i = 0; i < count; ++i) {
        const Vector2 at = Vector2{std::fmod(0.5 + i * 0.7549, 1) - 0.5, std::fmod(0.5 + i * 0.5698, 1) - 0.5} * TILE;
        const double turn = random.real(0, TAU), size = i % 2 ? random.real(0.35, 0.6) : random.real(0.8, 1.25);
        for (int side = 0; side < 3; ++side) {
            const double way = turn + side * TAU / 3 + random.real(-0.3, 0.3);
            const Vector2 out = Vector2{-std::sin(way), std::cos(way)} * (0.06 * size);
            add_card(plants, FERN, at + out, way, float(1.35 * size), float(random.real(0.45, 0.7) * size), false,
                float(random.real(0.35, 0.6) * size));
        }
    }
}

void add_litter(Surface& plants, int count, Random& random)
{
    for (int i = 0; i < count; ++i)
        add_card(
            plants, LITTER, {random.real(-1.5, 1.5), random.real(-1.5, 1.5)}, random.real(0, TAU), 2.1f, 1.6f, true);
}

} // namespace

FieldPlants::Mix FieldPlants::_kind_named(const std::string& name)
{
    constexpr const char* NAMES[] = {"wiese", "korn", "mais", "ruebe", "raps", "acker", "wald"};
    return static_cast<Mix>(std::find(std::begin(NAMES), std::end(NAMES), name) - std::begin(NAMES));
}

FieldPlants::FieldPlants(const Array& areas, const Rect& land) : Node3D("Feldpflanzen")
{
    for (const Value& value : areas) {
        const Array row = value.array();
        const double bearing = radians(row[1].number());
        Area area{_kind_named(row[0].text()), {std::sin(bearing), -std::cos(bearing)}, {}};
        for (int i = 2; i + 1 < row.size(); i += 2)
            area.outline.push_back({row[i].number(), row[i + 1].number()});
        if (area.mix > FERNS || area.outline.size() < 3)
            continue;
        _by_place.add(bounds_of(area.outline), static_cast<int>(_areas.size()));
        _areas.push_back(std::move(area));
    }
    _leaves = share<Material>();
    _leaves->name = "Feld";
    _leaves->picture = leaf_picture(false);
    _leaves->blend = Material::CUT_OUT;
    _leaves->sides = Material::BOTH;
    _leaves->is_leaf = true;
    _leaves->roughness = 1;
    _leaves->hook = &FIELD;
    _leaves->switches = "LOW";

    _grass = share<Material>(*_leaves);
    _grass->switches = "LOW MEADOW";

    _earth = share<Material>();
    _earth->name = "Acker";
    _earth->roughness = 1;
    _earth->hook = &EARTH;
    for (const Shared<Material>& material : {_grass, _earth}) {
        material->set("land", Texture::load("textures/osm_ground_area.jpg"));
        material->set("land_area", float(land.x), float(land.y), float(land.width), float(land.height));
    }

    Random random(1862);
    Surface mixes[COUNT];
    add_clumps(mixes[MEADOW], GRASS, 22, 1.0f, 0.42f, false, random);
    const struct {
        Mix mix;
        Card card;
        double apart;
        float height;
    } CROPS[] = {{CORN, EARS, 0.5, 0.95f}, {MAIZE, MAIZE_ROW, 0.75, 1.2f}, {BEET, BEET_ROW, 0.5, 0.7f},
        {RAPE, RAPE_ROW, 0.5, 1.15f}};
    for (const auto& crop : CROPS) {
        add_rows(mixes[crop.mix], crop.card, crop.apart, crop.height, true, random);
        const bool is_stubble = crop.mix == CORN || crop.mix == MAIZE;
        add_rows(mixes[crop.mix + WINTER], crop.card, crop.apart, crop.height, !is_stubble, random);
    }
    add_ferns(mixes[FERNS], 4, random);
    add_clumps(mixes[BRAMBLES], BRAMBLE, 4, 1.3f, 0.75f, true, random);
    for (Mix wood : {FERNS, BRAMBLES, LEAVES})
        add_litter(mixes[wood], wood == LEAVES ? 4 : 2, random);
    add_furrows(mixes[FURROWS], random);
    add_clumps(mixes[POPPIES], POPPY, 4, 2.2f, 1.05f, false, random);
    for (int mix = 0; mix < COUNT; ++mix) {
        if (mix != FURROWS) // lit like the ground below
            mixes[mix].normals.assign(mixes[mix].places.size(), UP);
        mixes[mix].material = mix == FURROWS ? _earth : mix == MEADOW ? _grass : _leaves;
        _meshes[mix] = share<Mesh>(std::move(mixes[mix]));
    }
}

FieldPlants::~FieldPlants() = default;

void FieldPlants::frame(double seconds)
{
    if ((_check_left -= seconds) <= 0) {
        _check_left = CHECK_SECONDS;
        _check();
    }
    if (const auto square = _squares.next()) // one a frame
        _plant(*square);
}

void FieldPlants::_check()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    if (const LeafFall* seasons = world_of(*this).part<LeafFall>(); seasons && seasons->is_bare() != _is_bare) {
        _is_bare = !_is_bare;
        _squares.clear();
        _leaves->picture = _grass->picture = leaf_picture(_is_bare);
    }
    constexpr float REACH[] = {0, 16, 28, 40}; // by the step of quality
    const float reach = REACH[tree().keep<GraphicsSettings>().effective_quality()];
    if (reach != std::exchange(_reach, reach))
        _squares.clear();
    const Vector3 eye = camera->world_position();
    _squares.look({{eye.x, eye.z}}, eye.y < reach ? reach : 0); // drones see none
}

void FieldPlants::_plant(Square square)
{
    const Rect ground{square.first * SQUARE, square.second * SQUARE, SQUARE, SQUARE};
    const Vector2 middle{ground.x + SQUARE / 2, ground.y + SQUARE / 2};
    std::vector<InstancedMesh::Instance> found[COUNT];
    std::vector<int> near = _by_place.near(middle, SQUARE / 2);
    std::sort(near.begin(), near.end());
    near.erase(std::unique(near.begin(), near.end()), near.end());
    for (const int number : near) {
        const Area& area = _areas[static_cast<std::size_t>(number)];
        const Vector2 aside{-area.row.y, area.row.x};
        const bool has_rows = area.mix != MEADOW && area.mix != FERNS;
        const double tile = area.mix >= CORN && area.mix <= RAPE ? CROP_TILE : TILE;
        const int along = static_cast<int>(std::round(dot(middle, area.row) / tile)),
                  across = static_cast<int>(std::round(dot(middle, aside) / tile)),
                  reach = static_cast<int>(std::ceil(0.71 * SQUARE / tile));
        for (int i = along - reach; i <= along + reach; ++i)
            for (int k = across - reach; k <= across + reach; ++k) {
                Vector2 at = (area.row * i + aside * k) * tile;
                if (!ground.contains(at) || !contains(area.outline, at))
                    continue;
                if (area.mix == FERNS) // woods know no rows
                    at = at + Vector2{PlantRule::hash(at, 34) - 0.5, PlantRule::hash(at, 35) - 0.5} * (0.9 * TILE);
                const double stand = PlantRule::noise(at, 9, 31);
                const Mix mix = area.mix != FERNS ? area.mix : stand > 0.62 ? FERNS : stand < 0.3 ? BRAMBLES : LEAVES;
                const double roll = PlantRule::hash(at, 32), either_way = mix != FURROWS && roll < 0.5 ? PI : 0;
                const double turn = has_rows ? std::atan2(-area.row.y, area.row.x) + either_way : roll * TAU;
                const float height = float(mix == FURROWS ? 1 : has_rows ? 0.9 + 0.2 * stand : 0.6 + 0.8 * stand);
                const float width = area.mix == FERNS ? float(0.7 + 0.7 * PlantRule::hash(at, 36)) : 1;
                if (mix >= CORN && mix <= BEET && !_is_bare && PlantRule::noise(at, 9, 37) > 0.35
                    && PlantRule::hash(at, 38) < 0.18)
                    found[POPPIES].push_back(
                        {.place = Transform::of(lifted(at, GROUND_Y), {0, float(roll * TAU), 0}, {0.6f, 1, 0.6f})});
                found[mix >= CORN && mix <= RAPE && _is_bare ? mix + WINTER : mix].push_back(
                    {.place = Transform::of(lifted(at, GROUND_Y), {0, float(turn), 0}, {width, height, width}),
                        .tint = WHITE.darkened(0.25 * PlantRule::noise(at, 5, 33))});
            }
    }
    Node3D& here = add<Node3D>("");
    for (int mix = 0; mix < COUNT; ++mix)
        if (!found[mix].empty()) {
            InstancedMesh& plants = here.add<InstancedMesh>("", _meshes[mix]);
            plants.set(std::move(found[mix]));
            plants.to = _reach;
            plants.fade = FADE;
            plants.shadow = Visual::NONE;
        }
    _squares.set(square, here);
}
