#include "game/maps/town/vegetation_streamer.h"

#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/open_ground.h"
#include "game/maps/town/model_boxes.h"
#include "game/maps/town/model_copies.h"
#include "game/maps/town/terrain.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "physics/physics_body.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double VIEW_RADIUS = 180, TRUNK_RADIUS = 45, CHECK_SECONDS = 0.3;
constexpr const char* DATA_PATH = "data/osm_vegetation.json";

double distance_to(Square cell, Vector2 place) { return distance_to(cell, place, PlantRule::CELL); }

// Plants that the map names: the others keep away from them.
std::vector<Vector2> plants_of_the_map(const Node& node)
{
    std::vector<Vector2> places;
    for (const Record& object : map_objects(node)) {
        std::string type = object.text("type");
        if (type == "tree" || type == "shrub" || type == "garden_tree" || (type == "model" && object.flag("veg")))
            places.push_back(point_of(object));
    }
    return places;
}

} // namespace

VegetationStreamer::VegetationStreamer() : Node3D("Vegetation") {}
VegetationStreamer::~VegetationStreamer() = default;

void VegetationStreamer::frame(double seconds)
{
    if ((_check_left -= seconds) <= 0) {
        _check_left = CHECK_SECONDS;
        _check();
    }
    if (!_to_draw.empty()) { // one square a frame, what one sees first
        _draw(_to_draw.back());
        _to_draw.pop_back();
    } else if (!_to_block.empty()) {
        _add_trunks(_to_block.back());
        _to_block.pop_back();
    }
}

void VegetationStreamer::_check()
{
    std::vector<Vector2> players;
    for (Node& player : world_of(*this).players.children()) {
        Vector3 place = static_cast<Node3D&>(player).world_position();
        players.push_back({place.x, place.z});
    }
    const Camera* camera = has_display() ? current_camera(tree()) : nullptr; // menus and previews have no player
    if (players.empty() && !camera)
        return;
    if (!_rule) {
        if (!has_content(DATA_PATH))
            warn("Vegetation: %s fehlt.", DATA_PATH);
        const Record file = read_json(content_path(DATA_PATH));
        if (file.is_empty() && has_content(DATA_PATH))
            warn("Vegetation: %s ist kein gueltiges JSON.", DATA_PATH);
        _rule = make<PlantRule>(file, plants_of_the_map(*this));
    }
    const Vector3 eye = camera ? camera->world_position() : Vector3{};
    const Vector2 centre = camera ? Vector2{eye.x, eye.z} : players[0];
    const double view = camera ? std::min(VIEW_RADIUS, tree().keep<GraphicsSettings>().vegetation_distance + 30) : -1;

    auto& passing = open_ground(world_of(*this)).passing;
    // Both kinds of squares go only when they are 100 and 50 m further off than where they come.
    for (auto& [cell, grown] : _cells) {
        if (grown.seen && distance_to(cell, centre) > view + 100)
            grown.seen->remove();
        if (grown.trunks && std::none_of(players.begin(), players.end(), [&, where = cell](Vector2 p) {
                return distance_to(where, p) <= TRUNK_RADIUS + 50;
            })) {
            std::erase(passing, grown.trunks.get());
            grown.trunks->remove();
        }
    }
    auto squares_near = [](Vector2 place, double radius, std::vector<Cell>& found) {
        if (radius < 0)
            return;
        for (Cell cell : squares_round(place, radius, PlantRule::CELL))
            if (distance_to(cell, place) <= radius)
                found.push_back(cell);
    };
    auto nearest_last = [&](std::vector<Cell>& cells) {
        std::sort(cells.begin(), cells.end(), [&](Cell a, Cell b) {
            double da = distance_to(a, centre), db = distance_to(b, centre);
            return da != db ? da > db : a < b;
        });
        cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    };
    _to_draw.clear();
    squares_near(centre, view, _to_draw);
    std::erase_if(_to_draw, [&](Cell cell) { return bool(_cells[cell].seen); });
    nearest_last(_to_draw);
    _to_block.clear();
    for (Vector2 player : players)
        squares_near(player, TRUNK_RADIUS, _to_block);
    std::erase_if(_to_block, [&](Cell cell) { return bool(_cells[cell].trunks); });
    nearest_last(_to_block);
}

VegetationStreamer::Grown& VegetationStreamer::_grow(Cell cell)
{
    Grown& grown = _cells[cell];
    if (std::exchange(grown.is_grown, true))
        return grown;
    GameWorld& world = world_of(*this);
    grown.plants = _rule->grow(cell.first, cell.second,
        [&](Vector2 place, double radius) { return is_clear_of_buildings(world, lifted(place, GROUND_Y), radius); });
    return grown;
}

void VegetationStreamer::_draw(Cell cell)
{
    Grown& grown = _grow(cell);
    Node3D& node = add<Node3D>("");
    ModelCopies copies(true, PlantRule::CELL);
    for (const Plant& plant : grown.plants)
        if (const Box3* box = model_box(*this, plant.model)) {
            float y = GROUND_Y + float(terrain(*this).height_at(plant.place)), size = float(plant.size);
            Transform place
                = Transform::of(lifted(plant.place, y), {0, float(-radians(plant.turn)), 0}, {size, size, size})
                * Transform::at({-box->middle().x, -box->low.y, -box->middle().z});
            copies.add(plant.model, place, {.vegetation = plant.is_tree ? 3.0 : 1.0});
        }
    copies.place_in(node);
    grown.seen = node;
}

void VegetationStreamer::_add_trunks(Cell cell)
{
    Grown& grown = _grow(cell);
    Triangles trunks;
    for (const Plant& plant : grown.plants)
        if (const Box3* box = plant.is_tree ? model_box(*this, plant.model) : nullptr) {
            float height = box->size().y * float(plant.size), tall = clamp(0.6f * height, 1.8f, std::max(height, 1.8f));
            Vector3 foot{
                float(plant.place.x), GROUND_Y + float(terrain(*this).height_at(plant.place)), float(plant.place.y)};
            trunks.add_cylinder(
                clamp(0.12f + 0.015f * height, 0.15f, 0.6f), tall, Transform::at(foot + UP * (tall / 2)));
        }
    StaticBody& body = add<StaticBody>(Shape(trunks), WORLD, "");
    open_ground(world_of(*this)).passing.push_back(&body); // else a later square would depend on which one came first
    grown.trunks = body;
}
