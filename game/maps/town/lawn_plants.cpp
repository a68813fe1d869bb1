#include "game/maps/town/lawn_plants.h"

#include "base/letters.h"
#include "base/random.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/maps/town/field_cards.h"
#include "game/maps/town/plant_rule.h"
#include "game/maps/town/terrain.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

using enum FieldCard;

namespace {

constexpr double CHECK_SECONDS = 0.3;
constexpr float FADE = 7;
constexpr float REACH[] = {0, 28, 38, 42}, LOW_REACH[] = {0, 9, 13, 16}; // metres, by the step of quality

bool is_low(FieldCard card) { return card >= DAISIES && card <= SNOWDROPS; }

// A round patch, or a drift along x. Lower at its rim.
Surface island_of(FieldCard card, bool is_long, Random& random)
{
    Surface plants;
    const int count = (is_long ? 16 : 8) * (is_low(card) ? 3 : 2) / (card == GRASS ? 4 : 2);
    for (int i = 0; i < count; ++i) {
        const double out = std::sqrt((i + 0.5) / count), turn = i * 2.399963;
        Vector2 at = Vector2{std::cos(turn), std::sin(turn)} * out;
        if (is_long)
            at = {2.1 * at.x, 0.75 * at.y + 0.4 * std::sin(2.2 * at.x)};
        const float size = float((1.1 - 0.4 * out) * random.real(0.65, 1.1));
        add_card(plants, card, at, random.real(0, TAU), (is_low(card) ? 0.5f : 1.0f) * size, size);
    }
    return plants;
}

// A square metre.
Surface carpet_of(FieldCard card, Random& random)
{
    Surface plants;
    for (int i = 0; i < 3; ++i) {
        const Vector2 at{std::fmod(0.5 + i * 0.7549, 1) - 0.5, std::fmod(0.5 + i * 0.5698, 1) - 0.5};
        const float size = float(random.real(0.75, 1.2));
        add_card(plants, card, at, random.real(0, TAU), 0.4f * size, size);
    }
    return plants;
}

// One clump.
Surface tuft_of(FieldCard card, Random& random)
{
    Surface plants;
    add_card(plants, card, {0, 0.06}, random.real(0, TAU), 1, 1);
    add_card(plants, card, {0.1, -0.06}, random.real(0, TAU), 0.8f, 0.8f);
    return plants;
}

} // namespace

LawnPlants::LawnPlants(const Record& town, const std::vector<Record>& objects, const Rect& land)
    : Node3D("Rasenpflanzen")
    , _land(land)
    , _width(int(land.width))
{
    _read_lawns(town.text("lawns"));
    _read_edges(town, objects);
    const Array islands = town.array("islands");
    for (int i = 0; i + 2 < islands.size(); i += 3) {
        const Vector2 at{islands[i].number(), islands[i + 1].number()};
        _islands[square_at(at, WIDE)].push_back({at, static_cast<int>(islands[i + 2].number())});
    }
    _leaves = field_leaves();
    _grass = field_grass(land);
    _low_leaves = share<Material>(*_leaves);
    _low_leaves->switches += " SINKING";
}

LawnPlants::~LawnPlants() = default;

// Digits to the base 32; the last one of each number is a letter up to B.
void LawnPlants::_read_lawns(const std::string& runs)
{
    _lawns.reserve(static_cast<std::size_t>(_land.width * _land.height));
    bool is_grass = false;
    std::size_t count = 0;
    for (const char letter : runs) {
        constexpr char LAST = '#', MORE = '^';
        const bool goes_on = letter >= MORE;
        count = count * 32 + static_cast<std::size_t>(letter - (goes_on ? MORE : LAST));
        if (goes_on)
            continue;
        _lawns.insert(_lawns.end(), std::min(count, _lawns.capacity() - _lawns.size()), is_grass);
        is_grass = !is_grass;
        count = 0;
    }
}

void LawnPlants::_read_edges(const Record& town, const std::vector<Record>& objects)
{
    const auto add = [this](Vector2 from, Vector2 to, double half) {
        _edges.add(bounds_of({from, to}).grown(half + 0.3), {from, to, float(half)});
    };
    for (const Record& object : objects) {
        const std::string type = object.text("type");
        if (is_one_of(type, {"picket_fence", "metal_fence"}))
            add(point_of(object), end_of(object), 0.05);
        else if (is_one_of(type, {"hedge", "wall"}))
            add(point_of(object), end_of(object), object.number("width", type == "wall" ? 0.25 : 1) / 2);
        else if (type == "garden_tree" || (type == "model" && object.text("model").starts_with("Baum/")))
            add(point_of(object), point_of(object), 0.22 * object.number("size", 1));
        else if (type == "model" && object.text("model").starts_with("Strauch/Bush"))
            add(point_of(object), point_of(object), 0.75 * object.number("size", 1));
        else if (type == "street_lamp")
            add(point_of(object), point_of(object), 0.05);
    }
    const Array buildings = town.array("buildings");
    for (const Value& value : buildings) {
        const Array row = value.array();
        for (int i = 2; i + 1 < row.size(); i += 2) {
            const int next = i + 3 < row.size() ? i + 2 : 2;
            add({row[i].number(), row[i + 1].number()}, {row[next].number(), row[next + 1].number()}, 0.04);
        }
    }
}

bool LawnPlants::_is_lawn(Vector2 place) const
{
    const int x = int(std::floor(place.x - _land.x)), z = int(std::floor(place.y - _land.y));
    const std::size_t index = std::size_t(z) * std::size_t(_width) + std::size_t(x);
    return x >= 0 && z >= 0 && x < _width && index < _lawns.size() && _lawns[index];
}

void LawnPlants::frame(double seconds)
{
    if ((_check_left -= seconds) <= 0) {
        _check_left = CHECK_SECONDS;
        _check();
    }
    if (const auto square = _island_squares.next()) // one a frame
        _plant_islands(*square);
    if (const auto square = _low_squares.next())
        _plant_low(*square);
}

void LawnPlants::_check()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const auto quality = tree().keep<GraphicsSettings>().effective_quality();
    const IslandSeason& season = island_season(plant_date(*this));
    if (&season != std::exchange(_season, &season) || REACH[quality] != std::exchange(_reach, REACH[quality])) {
        _low_reach = LOW_REACH[quality];
        _low_leaves->set("sunk_at", _low_reach);
        _island_squares.clear();
        _low_squares.clear();
    }
    const Vector3 eye = camera->world_position();
    const bool is_high = eye.y > _reach; // drones see none
    _island_squares.look({{eye.x, eye.z}}, is_high ? 0 : _reach);
    _low_squares.look({{eye.x, eye.z}}, is_high ? 0 : _low_reach);
}

const Shared<Mesh>& LawnPlants::_mesh(Kind kind)
{
    Shared<Mesh>& mesh = _meshes[kind];
    if (mesh)
        return mesh;
    const auto [shape, card] = kind;
    Random random(1862 + 100 * shape + static_cast<int>(card));
    Surface plants = shape == CARPET ? carpet_of(card, random)
        : shape == TUFT              ? tuft_of(card, random)
                                     : island_of(card, shape == LONG, random);
    turn_to_eye(plants);
    plants.material = shape == CARPET || shape == TUFT ? _low_leaves : card == GRASS ? _grass : _leaves;
    return mesh = share<Mesh>(std::move(plants));
}

void LawnPlants::_add(Found& found, Kind kind, Vector2 place, double turn, float width, float height) const
{
    found[kind].push_back({.place = Transform::of(lifted(place, GROUND_Y + float(terrain(*this).height_at(place))),
                               {0, float(turn), 0}, {width, height, width}),
        .tint
        = WHITE.darkened((kind.first == TUFT ? 0.2 : 0) + 0.25 * PlantRule::noise(place, 5, 33))}); // in the shade
}

Node3D& LawnPlants::_grow(Found& found, float reach)
{
    Node3D& here = add<Node3D>("");
    for (auto& [kind, copies] : found) {
        InstancedMesh& plants = here.add<InstancedMesh>("", _mesh(kind));
        plants.set(std::move(copies));
        plants.to = reach;
        plants.fade = reach == _reach ? FADE : 0;
        plants.shadow = Visual::NONE;
    }
    return here;
}

// Neighbours like the same, but not all of them. Between the flowers grows the grass that the mower left.
void LawnPlants::_plant_islands(Square square)
{
    Found found;
    for (const Island& island : _islands[square]) {
        const Vector2 at = island.place;
        const double turn = island.turn < 0 ? PlantRule::hash(at, 32) * TAU : -radians(10 * island.turn);
        const float size = float(0.8 + 0.35 * PlantRule::hash(at, 36));
        const double taste = PlantRule::hash(at, 54) < 0.6 ? PlantRule::hash(at, 50) : PlantRule::noise(at, 25, 49);
        if (PlantRule::hash(at, 51) > 0.35 + 0.6 * PlantRule::noise(at, 17, 52)) // most lawns are for lying on
            continue;
        const int kinds = static_cast<int>(_season->choice.size());
        const IslandSeason::Choice& choice = _season->choice[std::min(static_cast<int>(kinds * taste), kinds - 1)];
        const Shape shape = island.turn < 0 || choice.card == DRY_STALKS ? ROUND : LONG;
        _add(found, {shape, choice.card}, at, turn, size, choice.height);
        _add(found, {shape, choice.low}, at, turn + PI, 1.1f * size, choice.low_height);
        _add(found, {shape, GRASS}, at, turn + PI, 1.2f * size, 0.3f);
    }
    _island_squares.set(square, _grow(found, _reach));
}

void LawnPlants::_plant_low(Square square)
{
    Found found;
    const Rect ground{square.first * NEAR, square.second * NEAR, NEAR, NEAR};
    for (double z = ground.y + 0.5; z < ground.bottom() && _season->lawn != FieldCard::COUNT; ++z)
        for (double x = ground.x + 0.5; x < ground.right(); ++x) {
            const Vector2 at{x, z};
            if (_is_lawn(at) && PlantRule::noise(at, 9, 8) > 0.42 && PlantRule::hash(at, 9) < 0.6)
                _add(found, {CARPET, _season->lawn}, at, PlantRule::hash(at, 3) * TAU, 1,
                    float(0.12 + 0.04 * PlantRule::noise(at, 4, 7)));
        }
    for (const Edge& edge : _edges.at({ground.x + NEAR / 2, ground.y + NEAR / 2}))
        _plant_edge(edge, ground, found);
    _low_squares.set(square, _grow(found, _low_reach));
}

// On both sides of a line, and round a trunk, as far as lawn comes up to it.
void LawnPlants::_plant_edge(const Edge& edge, const Rect& ground, Found& found) const
{
    constexpr double APART = 0.42, ROOM = 0.08, LAWN_WITHIN = 0.55;
    const Vector2 way = edge.to - edge.from;
    const double length = way.length();
    const auto plant = [&](Vector2 foot, Vector2 out) {
        const Vector2 at = foot + out * (edge.half + ROOM);
        if (!ground.contains(at) || !_is_lawn(foot + out * (edge.half + LAWN_WITHIN)))
            return;
        const double roll = PlantRule::hash(at, 12);
        if (PlantRule::noise(at, 5, 15) > 0.42 && roll < 0.7)
            _add(found, {TUFT, _season->choice[int(4 * PlantRule::noise(at, 7, 14))].low}, at,
                PlantRule::hash(at, 13) * TAU, float(0.5 + 0.3 * roll),
                float(0.22 + 0.2 * PlantRule::noise(at, 3, 16)));
    };
    if (length < 0.1) {
        const int count = std::max(int(TAU * (edge.half + ROOM) / APART), 3);
        for (int i = 0; i < count; ++i)
            plant(edge.from, {std::cos(TAU * i / count), std::sin(TAU * i / count)});
        return;
    }
    const Vector2 along = way / length, out{along.y, -along.x};
    for (double t = APART / 2; t < length; t += APART)
        for (const double side : {-1.0, 1.0})
            plant(edge.from + along * t, out * side);
}
