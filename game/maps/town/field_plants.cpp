#include "game/maps/town/field_plants.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/core/open_ground.h"
#include "game/maps/town/field_cards.h"
#include "game/maps/town/plant_rule.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/texture.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

using enum FieldCard;

namespace {

constexpr double TILE = 3, CROP_TILE = 1.5; // metres; small ones follow a field's edge
constexpr int ROWS_OF_A_COLOUR = 3;         // tiles, of tulips
constexpr int ROWS_TO_A_LANE = 9;           // tiles, from one that the tractor has left free to the next
constexpr double CHECK_SECONDS = 0.3;
constexpr float FADE = 7;
constexpr float REACH[] = {0, 13, 28, 40}; // metres, by the step of quality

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

// A field from above, darker where one looks down between its stalks, green below yellow blossoms; gusts run over it.
// Snow buries it. Where the vertex colour is clear there are beds of tulips. On the picture: metres across the rows,
// and how near it is to the ground.
const SurfaceHook SHEET{"field_sheet", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    world.y -= 1.2 * smoothstep(0.1, 0.35, weather_snow());
})",
    R"(
uniform sampler2D blades;
void surface(inout Surface s)
{
    const vec3 BEDS[3] = vec3[](vec3(0.40, 0.03, 0.02), vec3(0.62, 0.36, 0.03), vec3(0.55, 0.14, 0.24));
    vec2 p = v_place.xz;
    float across = v_texture.x, near = 1.0 - smoothstep(3.0, 40.0, length(v_away));
    if (v_color.a < 0.5)
        s.albedo = mix(BEDS[int(mod(floor(across / 4.5), 3.0))], vec3(0.05, 0.09, 0.04), 0.35 + 0.3 * near);
    float blossoms = smoothstep(0.12, 0.3, s.albedo.r - 5.0 * s.albedo.b);
    s.albedo = mix(s.albedo, vec3(0.075, 0.11, 0.03), blossoms * (1.0 - smoothstep(5.0, 14.0, length(v_away))));
    float lane = abs(mod(across, 13.5) - 0.75), earth = 1.0 - smoothstep(0.5, 0.7 + 0.5 * fwidth(across), lane);
    s.albedo = mix(s.albedo, vec3(0.115, 0.085, 0.05), 0.8 * earth);
    float leaf = dot(texture(blades, p * 0.4).rgb, vec3(0.8)), leaves = 0.8 * leaf * leaf + 0.6 * noise(p * 0.31).x;
    float row = mix(0.6 + 0.8 * abs(fract(across * 2.0) * 2.0 - 1.0), 1.0, clamp(6.0 * fwidth(across), 0.0, 1.0));
    float gust = sin(seconds() * 1.1 + p.x * 0.19 + p.y * 0.13) * (0.04 + 0.12 * weather_wind());
    s.albedo *= row * leaves * (0.8 + 0.4 * noise(p * 0.013).x) * (1.0 + gust);
    s.albedo *= (1.0 - near * clamp(0.2 + 0.8 * v_place.y, 0.0, 0.65) * vec3(1.12, 0.94, 1.0)) * (1.0 - 0.5 * v_texture.y) * (1.0 - 0.35 * weather_wet());
})"};

// A metre high, in rows along x, which go on in the next tile. Stubble stands straight, what has just been sown nearly
// so, single plants look anywhere, and what is tall enough to look through is turned to and fro.
enum class Stand { STRAIGHT, SOWN, SINGLE, TALL };

void add_rows(Surface& plants, FieldCard card, double apart, Stand stand, Random& random)
{
    const float length = stand == Stand::STRAIGHT ? 1.5f : stand == Stand::SINGLE ? 0.5f : 0.75f;
    const float width = stand == Stand::STRAIGHT ? length : stand == Stand::SINGLE ? 1.5f * length : 1.1f * length;
    const float astray = stand == Stand::STRAIGHT ? 0 : stand == Stand::SOWN ? 0.03f : 0.1f;
    for (double z = apart / 2 - CROP_TILE / 2; z < CROP_TILE / 2; z += apart)
        for (double x = length / 2 - CROP_TILE / 2; x < CROP_TILE / 2; x += length) {
            const double turn = stand == Stand::STRAIGHT ? random.real(-0.04, 0.04)
                : stand == Stand::SOWN                   ? random.real(-0.3, 0.3)
                : stand == Stand::SINGLE                 ? random.real(0, TAU)
                                                         : random.real(0.3, 1.1) * (random.chance(0.5) ? 1 : -1);
            const double aside = stand == Stand::TALL ? random.real(-0.15, 0.15) : 0;
            const float size = stand == Stand::SINGLE ? float(random.real(0.65, 1.15)) : 1;
            add_card(plants, card, {x + random.real(-astray, astray), z + aside}, turn + random.chance(0.5) * PI,
                width * size, size * float(random.real(0.82, 1.12)));
        }
}

void add_furrows(Surface& earth, Random& random)
{
    constexpr float APART = 0.5f, HALF = float(TILE / 2);
    for (float z = APART / 2 - HALF; z < HALF; z += APART) {
        const float crest = z + float(random.real(-0.08, 0.08)), top = float(random.real(0.13, 0.17)), foot = 0.03f;
        const Vector3 a{-HALF, top, crest}, b{HALF, top, crest};
        for (const float side : {-0.5f, 0.5f}) {
            const Vector3 c{-HALF, foot, z + side * APART}, d{HALF, foot, z + side * APART};
            side > 0 ? earth.add_quad(c, a, b, d) : earth.add_quad(a, c, d, b);
        }
    }
}

// Anyhow, evenly enough to leave no gaps. `crossed` ones are seen from all sides.
void add_clumps(Surface& plants, FieldCard card, int count, float width, float height, bool is_crossed, Random& random,
    double tile = TILE)
{
    for (int i = 0; i < count; ++i) {
        const Vector2 at = Vector2{std::fmod(0.5 + i * 0.7549, 1) - 0.5, std::fmod(0.5 + i * 0.5698, 1) - 0.5} * tile;
        const double turn = random.real(0, TAU);
        const float size = float(random.real(0.75, 1.2));
        add_card(plants, card, at, turn, width * size, height * size);
        if (is_crossed)
            add_card(plants, card, at, turn + PI / 2 + random.real(-0.3, 0.3), width * size, height * size);
    }
}

// Like shuttlecocks, old ones and young ones: fronds that lean out on all sides.
void add_ferns(Surface& plants, FieldCard card, int count, Random& random)
{
    for (int i = 0; i < count; ++i) {
        const Vector2 at = Vector2{std::fmod(0.5 + i * 0.7549, 1) - 0.5, std::fmod(0.5 + i * 0.5698, 1) - 0.5} * TILE;
        const double turn = random.real(0, TAU), size = i % 2 ? random.real(0.35, 0.6) : random.real(0.8, 1.25);
        for (int side = 0; side < 3; ++side) {
            const double way = turn + side * TAU / 3 + random.real(-0.3, 0.3);
            const Vector2 out = Vector2{-std::sin(way), std::cos(way)} * (0.06 * size);
            add_card(plants, card, at + out, way, float(1.35 * size), float(random.real(0.45, 0.7) * size), false,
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

// What one copy shows: three metres of a meadow or a wood, or half as much of a crop.
Surface tile_of(FieldCard card, Random& random)
{
    Surface plants;
    if (card <= DRY_STALKS || card >= CLOVER) {
        if (card <= DRY_GRASS)
            add_clumps(plants, card, 15, 1.0f, 0.42f, false, random);
        else
            add_clumps(
                plants, card, card == HEATHER ? 9 : 6, card == HEATHER ? 0.5f : 0.8f, 0.95f, false, random, CROP_TILE);
        turn_to_eye(plants);
        return plants;
    }
    if (card >= FERN && card <= DRY_BRAMBLE) {
        if (card <= DRY_FERN)
            add_ferns(plants, card, 4, random);
        else
            add_clumps(plants, card, 4, 1.3f, 0.75f, true, random);
        add_litter(plants, 2, random);
    } else if (card == LITTER)
        add_litter(plants, 4, random);
    else
        add_rows(plants, card, card == MAIZE_STUBBLE ? 0.75 : 0.5,
            card == STUBBLE || card == MAIZE_STUBBLE                                ? Stand::STRAIGHT
                : card == YOUNG_CORN                                                ? Stand::SOWN
                : card == BEET || card == KALE || card == PUMPKINS || card == MAIZE ? Stand::SINGLE
                                                                                    : Stand::TALL,
            random);
    plants.normals.assign(plants.places.size(), UP);
    return plants;
}

Vector2 unit_of(Vector2 v) { return v / std::max(v.length(), 1e-9); }

InstancedMesh::Instance plant(Vector2 at, double turn, float width, float height)
{
    return {.place = Transform::of(lifted(at, GROUND_Y), {0, float(turn), 0}, {width, height, width}),
        .tint = WHITE.darkened(0.25 * PlantRule::noise(at, 5, 33))};
}

} // namespace

FieldPlants::FieldPlants(const Array& areas, const Rect& land) : Node3D("Feldpflanzen")
{
    for (const Value& value : areas) {
        const Array row = value.array();
        const double bearing = radians(row[1].number());
        Area area{field_named(row[0].text()), {std::sin(bearing), -std::cos(bearing)}, {}};
        for (int i = 2; i + 1 < row.size(); i += 2)
            area.outline.push_back({row[i].number(), row[i + 1].number()});
        if (area.kind == FieldKind::COUNT || area.outline.size() < 3)
            continue;
        _by_place.add(bounds_of(area.outline), static_cast<int>(_areas.size()));
        _areas.push_back(std::move(area));
    }
    _leaves = field_leaves();
    _leaves->order = 1; // after the sheet, which hides their feet
    _grass = field_grass(land);
    _earth = share<Material>();
    _earth->name = "Acker";
    _earth->roughness = 1;
    _earth->hook = &EARTH;
    _earth->set("land", Texture::load("textures/osm_ground_area.jpg"));
    _earth->set("land_area", float(land.x), float(land.y), float(land.width), float(land.height));
    _sheet = share<Material>();
    _sheet->name = "Felddecke";
    _sheet->roughness = 1;
    _sheet->hook = &SHEET;
    _sheet->depth_offset = 1;
    _sheet->set("blades", Texture::load("textures/rasen.jpg"));

    Random random(1862);
    for (int number = 0; number < FURROWS; ++number) {
        Surface plants = tile_of(static_cast<FieldCard>(number), random);
        plants.material = static_cast<FieldCard>(number) <= DRY_GRASS ? _grass : _leaves;
        _meshes[number] = share<Mesh>(std::move(plants));
    }
    Surface furrows;
    add_furrows(furrows, random);
    furrows.material = _earth;
    _meshes[FURROWS] = share<Mesh>(std::move(furrows));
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
    const int date = plant_date(*this);
    auto seasons = _seasons;
    for (std::size_t kind = 0; kind < seasons.size(); ++kind)
        seasons[kind] = &field_season(static_cast<FieldKind>(kind), date);
    if (seasons != std::exchange(_seasons, seasons)) {
        _squares.clear();
        _cover_all();
    }
    const float reach = REACH[tree().keep<GraphicsSettings>().effective_quality()];
    if (reach != std::exchange(_reach, reach))
        _squares.clear();
    const Vector3 eye = camera->world_position();
    const bool is_high = eye.y > reach; // drones see none
    _squares.look({{eye.x, eye.z}}, is_high ? 0 : reach);
}

// Is this the edge of a field, and not only of a piece of it?
bool FieldPlants::_ends(const Area& area, Vector2 beyond) const
{
    const std::vector<int>& near = _by_place.at(beyond);
    return std::none_of(near.begin(), near.end(), [&](int number) {
        const Area& other = _areas[static_cast<std::size_t>(number)];
        return other.kind == area.kind && contains(other.outline, beyond);
    });
}

void FieldPlants::_cover(const Area& area, Surface& sheet) const
{
    const FieldSeason& season = _now(area.kind);
    const Outline& outline = area.outline;
    std::vector<int> corners;
    if (season.dense <= 0 || !triangulate(outline, corners))
        return;
    const std::size_t count = outline.size();
    const bool is_clockwise = signed_area(outline) > 0;
    std::vector<Vector2> outwards(count); // of each side, from a corner to the next; none between pieces
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % count], way = unit_of(b - a);
        const Vector2 out = Vector2{way.y, -way.x} * (is_clockwise ? 1 : -1);
        if (_ends(area, (a + b) / 2 + out * 0.8))
            outwards[i] = out;
    }
    const Vector2 across{-area.row.y, area.row.x};
    constexpr double LANES = ROWS_TO_A_LANE * CROP_TILE; // small numbers, since pictures' places are rough
    const double start = std::floor(dot(outline.front(), across) / LANES) * LANES - CROP_TILE / 2;
    const auto first = static_cast<std::uint32_t>(sheet.places.size());
    for (std::size_t i = 0; i < 2 * count; ++i) { // above the plants' feet, and where it comes down to the ground
        const std::size_t corner = i % count;
        const bool is_low = i >= count;
        const Vector2 out = unit_of(outwards[corner] + outwards[(corner + count - 1) % count]);
        const Vector2 at = outline[corner] + out * (is_low ? 0.1 : -0.8);
        sheet.places.push_back(lifted(at, GROUND_Y + (is_low ? 0 : season.dense)));
        sheet.texture_places.push_back({float(dot(at, across) - start), float(is_low)});
        sheet.colors.push_back(season.tone);
    }
    const auto add_triangle = [&](std::size_t a, std::size_t b, std::size_t c) {
        for (const std::size_t corner : {a, is_clockwise ? b : c, is_clockwise ? c : b})
            sheet.indices.push_back(first + static_cast<std::uint32_t>(corner));
    };
    for (std::size_t i = 0; i < corners.size(); i += 3)
        add_triangle(std::size_t(corners[i]), std::size_t(corners[i + 1]), std::size_t(corners[i + 2]));
    for (std::size_t a = 0; a < count; ++a)
        if (const std::size_t b = (a + 1) % count; outwards[a] != Vector2{}) {
            add_triangle(a, count + b, b);
            add_triangle(a, count + a, count + b);
        }
}

void FieldPlants::_cover_all()
{
    if (Node3D* old = _covers.get())
        old->remove();
    Node3D& covers = add<Node3D>("");
    _covers = covers;
    constexpr double PIECE = 256;
    std::map<Square, Surface> pieces;
    for (const Area& area : _areas)
        _cover(area, pieces[square_at(area.outline.front(), PIECE)]);
    for (auto& [square, piece] : pieces) {
        piece.normals.assign(piece.places.size(), UP);
        piece.material = _sheet;
        covers.add<MeshInstance>("", share<Mesh>(std::move(piece))).shadow = Visual::NONE;
    }
}

void FieldPlants::_plant(Square square)
{
    const Rect ground{square.first * SQUARE, square.second * SQUARE, SQUARE, SQUARE};
    const Vector2 middle{ground.x + SQUARE / 2, ground.y + SQUARE / 2};
    Found found;
    std::vector<int> near = _by_place.near(middle, SQUARE / 2);
    std::sort(near.begin(), near.end());
    near.erase(std::unique(near.begin(), near.end()), near.end());
    for (const int number : near) {
        const Area& area = _areas[static_cast<std::size_t>(number)];
        const Vector2 aside{-area.row.y, area.row.x};
        const bool is_small = area.kind >= FieldKind::CORN && !_is_ploughed(area.kind);
        const double tile = is_small ? CROP_TILE : TILE;
        const int along = static_cast<int>(std::round(dot(middle, area.row) / tile)),
                  across = static_cast<int>(std::round(dot(middle, aside) / tile)),
                  reach = static_cast<int>(std::ceil(0.71 * SQUARE / tile));
        for (int i = along - reach; i <= along + reach; ++i)
            for (int k = across - reach; k <= across + reach; ++k) {
                const Vector2 at = (area.row * i + aside * k) * tile;
                if (!ground.contains(at)
                    || !(contains(area.outline, at) || (is_small && distance_to_outline(area.outline, at) < 0.5))
                    || is_enclosed_area(world_of(*this), lifted(at, GROUND_Y), tile / 2)) // else it hangs over ramps
                    continue;
                if (area.kind == FieldKind::MEADOW)
                    _plant_meadow(at, found);
                else if (area.kind == FieldKind::WOOD)
                    _plant_wood(at, found);
                else
                    _plant_crop(area, at, k, found);
            }
    }
    _squares.set(square, _grow(found));
}

Node3D& FieldPlants::_grow(Found& found)
{
    Node3D& here = add<Node3D>("");
    for (auto& [mesh, copies] : found) {
        InstancedMesh& plants = here.add<InstancedMesh>("", _meshes[mesh]);
        plants.set(std::move(copies));
        plants.to = _reach;
        plants.fade = FADE;
        plants.shadow = Visual::NONE;
    }
    return here;
}

void FieldPlants::_plant_crop(const Area& area, Vector2 at, int row, Found& found) const
{
    const FieldSeason &now = _now(area.kind), &wild = _now(FieldKind::MEADOW);
    const FieldCard weed = wild.card == HEATHER ? GRASS : wild.card;
    const double roll = PlantRule::hash(at, 32), along = std::atan2(-area.row.y, area.row.x);
    const bool is_ploughed = _is_ploughed(area.kind), is_lane = !is_ploughed && row % ROWS_TO_A_LANE == 0;
    const float width = is_ploughed ? TILE / CROP_TILE : 1;
    const auto add
        = [&](int mesh, double turn, float height) { found[mesh].push_back(plant(at, turn, width, height)); };
    if (is_ploughed)
        found[FURROWS].push_back(plant(at, along, 1, 1));
    if (PlantRule::hash(at, 42) < (is_lane ? 0.25 : 0.5)
        && (is_lane || distance_to_outline(area.outline, at) < 1.3 * width))
        add(static_cast<int>(weed), roll * TAU, std::max(wild.height, 0.9f * now.height));
    if (is_lane)
        return;
    if (wild.card == DRY_STALKS && PlantRule::noise(at, 6, 45) > 0.72) { // clumps that look out of the snow
        add(static_cast<int>(DRY_STALKS), roll * TAU, wild.height);
        return;
    }
    if (now.card == PUMPKINS) { // they lie anyhow, with leaves and bare soil between
        const double size = PlantRule::hash(at, 47);
        const bool has_fruit = PlantRule::noise(at, 5, 46) > 0.15 + 0.4 * PlantRule::hash(at, 48);
        if (size > 0.15)
            add(static_cast<int>(has_fruit ? PUMPKINS : BEET), roll * TAU, now.height * float(0.7 + 0.5 * size));
        return;
    }
    if ((now.card == GREEN_CORN || now.card == RIPE_CORN) && PlantRule::noise(at, 9, 37) > 0.35
        && PlantRule::hash(at, 38) < 0.18)
        add(static_cast<int>(POPPIES), roll * TAU, now.height * 1.1f);
    const int bed = (row % ROWS_TO_A_LANE + ROWS_TO_A_LANE) % ROWS_TO_A_LANE / ROWS_OF_A_COLOUR;
    add(static_cast<int>(now.card) + (now.card == TULIPS ? bed : 0), along + (roll < 0.5 ? PI : 0),
        now.height * float(0.9 + 0.2 * PlantRule::noise(at, 9, 31)));
}

// Flowers stand in patches, wherever their seeds fell.
void FieldPlants::_plant_meadow(Vector2 at, Found& found) const
{
    const FieldSeason& now = _now(FieldKind::MEADOW);
    const double stand = PlantRule::noise(at, 9, 31), turn = PlantRule::hash(at, 32) * TAU;
    const FieldCard grass = now.card == DRY_STALKS ? DRY_GRASS : GRASS;
    found[static_cast<int>(grass)].push_back(plant(at, turn, 1, float(0.6 + 0.8 * stand)));
    if (PlantRule::noise(at, 14, 39) < 0.5 || PlantRule::hash(at, 40) > 0.7)
        return;
    const bool is_summer = now.card == LUPINS || now.card == POPPIES, is_autumn = now.card == HEATHER;
    const double kind = PlantRule::noise(at, 23, 53);
    if (is_autumn && kind < 0.62) // goldenrod, from two steps on, and asters; heather only here and there
        found[static_cast<int>(kind < 0.45 ? RAPE : ASTERS)].push_back(plant(at, turn, 1.3f, 0.65f));
    else if (is_summer && kind < 0.55) // more than one kind flowers
        found[static_cast<int>(MARGUERITES)].push_back(plant(at, turn, 1.3f, 0.6f));
    else
        found[static_cast<int>(now.card)].push_back(plant(at, turn, 1.5f, now.height));
}

// Woods know no rows. Anemones bloom there before the leaves come, later foxgloves.
void FieldPlants::_plant_wood(Vector2 at, Found& found) const
{
    at = at + Vector2{PlantRule::hash(at, 34) - 0.5, PlantRule::hash(at, 35) - 0.5} * (0.9 * TILE);
    const double stand = PlantRule::noise(at, 9, 31);
    const int fern = static_cast<int>(_now(FieldKind::WOOD).card), bramble = fern + 2;
    found[stand > 0.52     ? fern
            : stand < 0.38 ? bramble
                           : static_cast<int>(LITTER)]
        .push_back(plant(
            at, PlantRule::hash(at, 32) * TAU, float(0.7 + 0.7 * PlantRule::hash(at, 36)), float(0.6 + 0.8 * stand)));
    const FieldSeason& meadow = _now(FieldKind::MEADOW);
    if ((meadow.card == SPRING_FLOWERS || meadow.card == LUPINS) && PlantRule::noise(at, 11, 41) > 0.68)
        found[static_cast<int>(meadow.card)].push_back(plant(at, stand * TAU, 1.5f, 0.8f * meadow.height));
}
