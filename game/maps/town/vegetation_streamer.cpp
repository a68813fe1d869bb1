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
#include "net/spawn_root.h"
#include "physics/physics_body.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double VIEW_RADIUS = 180, TRUNK_RADIUS = 45, CHECK_SECONDS = 0.3;
constexpr const char* DATA_PATH = "data/osm_vegetation.json";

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
    if (const auto seen = _seen.next()) // one square a frame, what one sees first
        _draw(*seen);
    else if (const auto blocking = _trunks.next())
        _add_trunks(*blocking);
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
    if (camera) {
        const Vector3 eye = camera->world_position();
        _seen.look({{eye.x, eye.z}}, std::min(VIEW_RADIUS, tree().keep<GraphicsSettings>().vegetation_distance + 30));
    }
    _trunks.look(players, TRUNK_RADIUS);
    std::erase_if(world_of(*this).open_ground.passing, [](const PhysicsBody* body) { return body->is_removed(); });
}

const std::vector<Plant>& VegetationStreamer::_plants_of(Square square)
{
    auto [entry, is_new] = _plants.try_emplace(square);
    if (is_new)
        entry->second
            = _rule->grow(square.first, square.second, [&world = world_of(*this)](Vector2 place, double radius) {
                  return is_clear_of_buildings(world, lifted(place, GROUND_Y), radius);
              });
    return entry->second;
}

void VegetationStreamer::_draw(Square square)
{
    Node3D& node = add<Node3D>("");
    ModelCopies copies(true, PlantRule::CELL);
    for (const Plant& plant : _plants_of(square))
        if (const Box3* box = model_box(*this, plant.model)) {
            float y = GROUND_Y + float(terrain(*this).height_at(plant.place)), size = float(plant.size);
            Transform place
                = Transform::of(lifted(plant.place, y), {0, float(-radians(plant.turn)), 0}, {size, size, size})
                * Transform::at({-box->middle().x, -box->low.y, -box->middle().z});
            copies.add(plant.model, place, {.vegetation = 1});
        }
    copies.place_in(node);
    _seen.set(square, node);
}

void VegetationStreamer::_add_trunks(Square square)
{
    Triangles trunks;
    for (const Plant& plant : _plants_of(square))
        if (const Box3* box = plant.is_tree ? model_box(*this, plant.model) : nullptr) {
            float height = box->size().y * float(plant.size), tall = clamp(0.6f * height, 1.8f, std::max(height, 1.8f));
            Vector3 foot{
                float(plant.place.x), GROUND_Y + float(terrain(*this).height_at(plant.place)), float(plant.place.y)};
            trunks.add_cylinder(
                clamp(0.12f + 0.015f * height, 0.15f, 0.6f), tall, Transform::at(foot + UP * (tall / 2)));
        }
    StaticBody& body = add<StaticBody>(Shape(trunks), WORLD, "Staemme");
    world_of(*this).open_ground.passing.push_back(&body); // else a later square would depend on which one came first
    _trunks.set(square, body);
}
