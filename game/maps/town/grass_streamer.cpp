#include "game/maps/town/grass_streamer.h"

#include "base/random.h"
#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/open_ground.h"
#include "game/maps/town/grass_mask.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/plant_rule.h"
#include "game/maps/town/terrain.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <chrono>
#include <cmath>

constexpr double CHECK_SECONDS = 0.4;
constexpr const char* DATA_PATH = "data/grass_mask.json";
constexpr double VIEW[] = {0.45, 0.2, 1}; // share of the distance at which other plants are seen, by layer
constexpr double GROUND_TO = 150;

namespace {

struct Growth { // a square metre
    double lawn, tufts;
    double least, most; // size of a tuft
    double flowers;
};
constexpr Growth GROWTH[] = {{0, 0, 0, 0, 0}, {12, 4, 0.8, 1.5, 0.1}, {14, 2, 0.5, 0.9, 0.05}, {10, 0, 0.5, 0.8, 0}};

double density(const GraphicsSettings& settings)
{
    const auto quality = settings.effective_quality();
    return quality == GraphicsSettings::LOW ? 0.3 : quality == GraphicsSettings::MEDIUM ? 0.6 : 1;
}

} // namespace

GrassStreamer::GrassStreamer() : Node3D("Wiese") {}
GrassStreamer::~GrassStreamer() = default;

void GrassStreamer::frame(double seconds)
{
    if ((_check_left -= seconds) <= 0) {
        _check_left = CHECK_SECONDS;
        _check();
    }
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(3);
    while (Clock::now() < end && (_is_growing || _begin()))
        _is_growing = !_grow_row();
}

void GrassStreamer::_check()
{
    const GraphicsSettings& settings = tree().keep<GraphicsSettings>();
    const Camera* camera = current_camera(tree());
    if (!settings.detailed_vegetation || !camera) {
        for (SquaresAround& squares : _squares)
            squares.clear();
        _is_growing = false;
        return;
    }
    if (!_mask) {
        if (!has_content(DATA_PATH))
            warn("Wiese: %s fehlt.", DATA_PATH);
        _mask = make<GrassMask>(read_json(content_path(DATA_PATH)), map_objects(*this));
    }
    const Vector3 eye = camera->world_position();
    for (Layer layer : {TUFTS, LAWN, GROUND}) {
        const double reach = std::min(VIEW[layer] * settings.vegetation_distance, layer == GROUND ? GROUND_TO : 1e9);
        _squares[layer].look({{eye.x, eye.z}}, reach + CELL / 2.0);
    }
}

bool GrassStreamer::_begin()
{
    const auto nearest = std::min_element(std::begin(_squares), std::end(_squares),
        [](const SquaresAround& a, const SquaresAround& b) { return a.nearest_wanted() < b.nearest_wanted(); });
    const std::optional<Square> square = nearest->next();
    if (!square)
        return false;
    _layer = static_cast<Layer>(nearest - _squares);
    _square = *square;
    _row = 0;
    for (auto& plants : _plants)
        plants.clear();
    _ground = _ground_edge = {};
    return true;
}

const GrassStreamer::Metres& GrassStreamer::_free_metres()
{
    Metres& metres = _free[_square];
    for (; metres.rows <= _row; ++metres.rows)
        for (int i = 0; i < CELL; ++i) {
            const int column = _square.first * CELL + i, row = _square.second * CELL + metres.rows;
            metres.is_free[static_cast<std::size_t>(metres.rows * CELL + i)]
                = _mask->on_metre(column, row) != GrassMask::NONE
                && is_clear_of_buildings(world_of(*this),
                    {static_cast<float>(column) + 0.5f, GROUND_Y, static_cast<float>(row) + 0.5f}, 0.6);
        }
    return metres;
}

// Hills are built of larger pieces, which would hide what lies close to them.
double GrassStreamer::_rise(Vector2 place) const
{
    const double height = terrain(*this).height_at(place);
    return height + std::min(std::abs(height), 0.06);
}

void GrassStreamer::_plant(GrassPlants::Plant which, Vector2 place, double size, double squash, double lift)
{
    const double turn = TAU * PlantRule::hash(place, 3), uneven = PlantRule::hash(place, 4);
    const double height = size * squash * (squash < 1 ? 0.7 + 0.5 * uneven : 0.9 + 0.25 * uneven);
    const Vector3 foot = lifted(place, GROUND_Y + lift + _rise(place));
    const double shade = PlantRule::noise(place, 7, 5);
    _plants[which].push_back({.place = Transform::of(foot, {0, static_cast<float>(turn), 0},
                                  {static_cast<float>(size), static_cast<float>(height), static_cast<float>(size)}),
        .tint = which < GrassPlants::PEBBLE ? Color{0.80, 0.92, 0.78}.mixed({1, 0.98, 0.86}, shade) : WHITE});
}

// Moss and bare earth between the blades. Where it ends the corners fade, so that no edge shows.
void GrassStreamer::_lay_ground(int x, int z)
{
    if (!_mask->is_earth(x, z) || is_enclosed_area(world_of(*this), {float(x) + 0.5f, GROUND_Y, float(z) + 0.5f}, 0.3))
        return;
    const auto on_ground = [this](Vector2 at) {
        constexpr double LIFT = 0.012;
        return lifted(at, GROUND_Y + LIFT + _rise(at));
    };
    if (_mask->is_crossed(x, z)) {
        for (const Piece& piece : _mask->cut(x, z)) {
            std::vector<int> corners;
            triangulate(piece.outline, corners);
            const auto corner = [&](std::size_t i) { return piece.outline[static_cast<std::size_t>(corners[i])]; };
            for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
                const Vector2 a = corner(i), b = corner(i + 1), c = corner(i + 2);
                const bool turns = signed_area({a, b, c}) < 0;
                _ground.add_triangle(on_ground(a), on_ground(turns ? c : b), on_ground(turns ? b : c));
            }
        }
        return;
    }
    double share[4], least = 1;
    for (int i = 0; i < 4; ++i) {
        const int cx = x + i % 2, cz = z + i / 2;
        int green = 0;
        for (int k = 0; k < 4; ++k)
            green += _mask->is_earth(cx - k % 2, cz - k / 2);
        share[i] = green / 4.0;
        least = std::min(least, share[i]);
    }
    Surface& ground = least < 1 ? _ground_edge : _ground;
    const int parts = terrain(*this).touches({double(x), double(z), 1, 1}) ? 4 : 1; // to each side
    for (int part = 0; part < parts * parts; ++part) {
        Vector3 corner[4];
        double opacity[4];
        for (int i = 0; i < 4; ++i) {
            const double right = double(part % parts + i % 2) / parts, down = double(part / parts + i / 2) / parts;
            corner[i] = on_ground({x + right, z + down});
            opacity[i] = mix(mix(share[0], share[1], right), mix(share[2], share[3], right), down);
        }
        for (const auto& triangle : {std::array{0, 1, 2}, std::array{1, 3, 2}}) {
            ground.add_triangle(corner[triangle[0]], corner[triangle[1]], corner[triangle[2]]);
            for (std::size_t i = 0; i < 3; ++i)
                ground.colors[ground.colors.size() - 3 + i] = Color{1, 1, 1, opacity[triangle[i]]};
        }
    }
}

// At most one in a square.
void GrassStreamer::_lay_boulder(const Metres& metres)
{
    constexpr double AREA = 700; // that has one
    const Vector2 corner{double(_square.first * CELL), double(_square.second * CELL)};
    if (PlantRule::hash(corner, 30) >= CELL * CELL / AREA)
        return;
    for (int attempt = 0; attempt < 6; ++attempt) {
        const Vector2 off
            = Vector2{PlantRule::hash(corner, 31 + attempt), PlantRule::hash(corner, 41 + attempt)} * CELL;
        if (!metres.is_free[static_cast<std::size_t>(int(off.y) * CELL + int(off.x))]
            || _mask->at(corner + off) == GrassMask::NONE)
            continue;
        const double size = PlantRule::hash(corner, 51);
        if (PlantRule::hash(corner, 52) < 0.55)
            _plant(GrassPlants::BOULDER, corner + off, 0.7 + 0.4 * size, 1, -0.05);
        else
            _plant(GrassPlants::BOULDER_2, corner + off, 0.45 + 0.25 * size, 1, -0.05);
        return;
    }
}

void GrassStreamer::_sow(Vector2 metre, int count, Layer layer)
{
    using Plants = GrassPlants;
    const LeafFall* seasons = world_of(*this).part<LeafFall>();
    const bool is_winter = seasons && seasons->is_bare();
    for (int i = 0; i < count; ++i) {
        // Rolled from the place alone: a square looks the same whenever one comes back.
        const double salt = layer * 100 + i;
        const Vector2 place = metre + Vector2{PlantRule::hash(metre, salt), PlantRule::hash(metre, salt + 0.37)};
        const GrassMask::Kind kind = _mask->at(place);
        const Growth& growth = GROWTH[kind <= GrassMask::SPORT ? kind : 0];
        const double roll = PlantRule::hash(place, 1), size = PlantRule::hash(place, 2),
                     shape = PlantRule::hash(place, 6);
        if (layer == LAWN) {
            if (roll < growth.lawn / 14)
                _plant(shape < 0.5 ? Plants::LAWN : Plants::LAWN_2, place, 0.85 + 0.45 * size);
            continue;
        }
        const double chance = growth.tufts / 4 * (0.45 + 0.55 * PlantRule::noise(place, 11, 21));
        if (roll >= chance)
            continue;
        const double own = growth.least + (growth.most - growth.least) * size, which = roll / chance;
        if (which < growth.flowers && !is_winter)
            _plant(shape < 0.5 ? Plants::FLOWER : Plants::FLOWER_2, place, own);
        else
            _plant(static_cast<Plants::Plant>(Plants::TUFT + static_cast<int>(shape * 3)), place, own);
    }
}

bool GrassStreamer::_grow_row()
{
    const GraphicsSettings& settings = tree().keep<GraphicsSettings>();
    const Metres& metres = _free_metres();
    for (int column = 0; column < CELL; ++column) {
        const Vector2 metre{double(_square.first * CELL + column), double(_square.second * CELL + _row)};
        if (_layer == GROUND)
            _lay_ground(int(metre.x), int(metre.y));
        if (_layer == GROUND || !metres.is_free[static_cast<std::size_t>(_row * CELL + column)])
            continue;
        const Vector2 stone = metre + Vector2{PlantRule::hash(metre, 10), PlantRule::hash(metre, 11)};
        const double count = (_layer == LAWN ? 14 : 4) * density(settings);
        _sow(metre, static_cast<int>(count + PlantRule::hash(metre, 9)), _layer);
        if (_layer == TUFTS && PlantRule::hash(metre, 6) < 0.12 && _mask->at(stone) != GrassMask::NONE)
            _plant(GrassPlants::PEBBLE, stone, 0.05 + 0.15 * PlantRule::hash(metre, 7), 0.5, -0.015);
    }
    if (++_row < CELL)
        return false;
    if (_layer == GROUND)
        _lay_boulder(metres);

    Node3D& square = add<Node3D>("");
    const GrassPlants& plants = tree().keep<GrassPlants>();
    for (int which = 0; which < GrassPlants::COUNT; ++which) {
        if (_plants[which].empty())
            continue;
        auto& copies = square.add<InstancedMesh>("", plants.meshes[which]);
        copies.set(std::move(_plants[which]));
        copies.shadow = _layer == GROUND ? Visual::CASTS : Visual::NONE;
        GraphicsSettings::mark_vegetation(copies, which == GrassPlants::PEBBLE ? 0.7 * VIEW[_layer] : VIEW[_layer]);
    }
    for (Surface* ground : {&_ground, &_ground_edge}) {
        if (ground->indices.empty())
            continue;
        ground->material = ground == &_ground ? plants.earth : plants.earth_edge;
        auto& seen = square.add<MeshInstance>("Boden", share<Mesh>(std::move(*ground)));
        seen.shadow = Visual::NONE;
        GraphicsSettings::mark_vegetation(seen, 1);
    }
    _squares[_layer].set(_square, square);
    return true;
}
