#include "game/maps/town/map_builder.h"

#include "base/color_text.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/layers.h"
#include "game/core/map_border.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/looks/effects/fire.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/map_props.h"
#include "game/maps/town/model_boxes.h"
#include "game/maps/town/playfield.h"
#include "game/maps/town/terrain.h"
#include "game/people/npc/readable_sign.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

// Kinds that other parts of the game read.
constexpr std::string_view ELSEWHERE[]
    = {"area", "border_hard", "border_trigger", "bunker_eingang", "ctf", "geheimzeichen", "glitter", "house",
        "light_chains", "loot", "mesh_off", "npc", "passage", "roof", "shopfront", "silvester"};

std::string folder_of_model(const Record& object)
{
    std::string file = object.text("model");
    return file.substr(0, file.find('/'));
}

float trunk_radius(float height) { return clamp(0.12f + 0.015f * height, 0.15f, 0.6f); }

} // namespace

void MapBuilder::enter_world()
{
    const std::vector<Record>& objects = map_objects(*this);
    terrain(*this).set_objects(objects);
    map_border(*this).set_objects(objects);
    Triangles walls;
    map_border(*this).build_walls(walls);
    if (!walls.faces.empty())
        add<StaticBody>(Shape(walls), WORLD, "Grenze");

    MapParts parts(*this);
    for (const Record& object : objects)
        _build(object, parts);
    _hills();
    parts.place();
    brush = std::move(parts.brush);
    sand_areas = std::move(parts.sand);
}

void MapBuilder::_build(const Record& object, MapParts& parts)
{
    std::string type = object.text("type");
    if (is_one_of(type, ELSEWHERE) || type == "hill")
        return;
    if (type == "model")
        return _model(object, parts);
    if (type == "tree")
        return _tree(object, parts);
    if (type == "shrub" && object.text("art", "park") == "park")
        return _park_shrub(object, parts);
    if (!MapProps::build(object, parts)) {
        if (std::find(_unknown.begin(), _unknown.end(), type) == _unknown.end()) {
            _unknown.push_back(type);
            warn("Kartenobjekte: unbekannter Typ %s.", type);
        }
    }
}

MapBuilder::Collision MapBuilder::collision_of(const Record& model)
{
    std::string folder = folder_of_model(model), kind = model.text("kollision");
    if (kind.empty())
        kind = folder == "Baum"                      ? "stamm"
            : folder == "Strauch"                    ? "gebuesch"
            : folder == "Gras" || folder == "Blumen" ? "keine"
                                                     : "box";
    Collision collision = kind == "keine" ? PASSABLE
        : kind == "stamm"                 ? TRUNK
        : kind == "gebuesch"              ? BUSHES
        : kind == "dach"                  ? ROOF
                                          : BLOCK;
    if (!model.has("begehbar"))
        return collision;
    const bool is_open = collision == PASSABLE || collision == BUSHES;
    if (model.flag("begehbar"))
        return is_open ? collision : folder == "Strauch" ? BUSHES : PASSABLE;
    return is_open ? (folder == "Baum" ? TRUNK : BLOCK) : collision;
}

Transform MapBuilder::model_place(const Record& model, const Box3& box, float lift)
{
    Vector2 point = point_of(model);
    float scale = std::max(float(model.number("size", 1)), 0.01f);
    Vector3 foot = {box.middle().x, box.low.y, box.middle().z};
    return Transform::of(lifted(point, GROUND_Y + lift), {0, yaw_of(model), 0}, {scale, scale, scale})
        * Transform::at(-foot);
}

void MapBuilder::_model(const Record& object, MapParts& parts)
{
    std::string file = object.text("model"), folder = folder_of_model(object);
    const Box3* box = model_box(*this, file);
    if (!box)
        return;
    Vector2 point = point_of(object);
    float lift = float(terrain(*this).height_at(point) + object.number("y")) + stock_y(object);
    Transform place = model_place(object, *box, lift);
    ModelCopies::Look look{.tint = color_of(object.text("color"), WHITE)};
    if (object.flag("veg"))
        look.vegetation = folder == "Gras" || folder == "Blumen" ? 0.5 : 1;
    else if (folder == "Gras") // what lies there is soon hidden by a step in the ground
        look.to = clamp(box->size().y * 45, 45.0f, 120.0f);
    else
        look.to = clamp(box->size().length() * 45, 90.0f, 2000.0f); // until it is a dozen pixels high
    parts.copies.add(file, place, look);
    if (object.flag("feuer") && has_display())
        add<Fire>().position = lifted(point, GROUND_Y + lift + 0.15f);
    if (const double high = object.number("licht"); high > 0)
        MapProps::add_lamplight(*this, lifted(point, GROUND_Y + lift + float(high)), 1.5, 11);
    if (const std::string sign = object.text("tafel"); !sign.empty())
        add<ReadableSign>(sign, object.text("titel"), object.text("text")).position = lifted(point, GROUND_Y + lift);

    float scale = std::max(float(object.number("size", 1)), 0.01f);
    Vector3 size = box->size() * scale, foot = lifted(point, GROUND_Y + lift);
    switch (collision_of(object)) {
    case PASSABLE: break;
    case TRUNK: {
        const float height = clamp(0.6f * size.y, 1.8f, std::max(size.y, 1.8f));
        parts.solid.add_cylinder(trunk_radius(size.y), height, Transform::at(foot + UP * (height / 2)));
        break;
    }
    case BUSHES: {
        double along = std::max(size.x, size.z), radius = std::max(std::min(size.x, size.z) / 2, 0.3f);
        double turn = yaw_of(object) + (size.z > size.x ? PI / 2 : 0);
        Vector2 way = {std::cos(turn), -std::sin(turn)};
        const int count = std::max(int(std::ceil(along / (2 * radius))), 1);
        parts.brush.push_back({.centre = point,
            .radius = radius,
            .half = way * (along / 2 * (1 - 1.0 / count)),
            .steps = count - 1,
            .height = std::max(double(size.y), 0.5)});
        break;
    }
    case ROOF: {
        const float eaves = 0.64f * size.y;
        std::vector<Vector3> corners{foot + UP * size.y};
        for (float x : {-0.5f, 0.5f})
            for (float z : {-0.5f, 0.5f})
                corners.push_back(Transform::of(foot, {0, yaw_of(object), 0}) * Vector3{x * size.x, eaves, z * size.z});
        parts.solid.add_hull(corners);
        break;
    }
    case BLOCK: parts.solid.add_box(size, Transform::of(foot + UP * (size.y / 2), {0, yaw_of(object), 0})); break;
    }
}

void MapBuilder::_tree(const Record& object, MapParts& parts)
{
    Vector2 point = point_of(object);
    float radius = float(object.number("size", 4)), height = clamp(2.2f * radius + 2.5f, 5.0f, 14.0f);
    Vector3 foot = lifted(point, GROUND_Y + float(terrain(*this).height_at(point)));
    float trunk = std::max(height - 1.5f * radius, 1.8f);
    if (!object.flag("begehbar"))
        parts.solid.add_cylinder(0.12f + 0.015f * height, trunk, Transform::at(foot + UP * (trunk / 2)));
    constexpr float CROWN = 3.6f, TALL = 10.7f; // of the lime
    double chance = std::sin(12.9898 * point.x + 78.233 * point.y) * 43758.5453;
    chance -= std::floor(chance);
    parts.copies.add("Baum/Tree-01-1.glb",
        Transform::of(foot, {0, float(chance * TAU), 0}, {radius / CROWN, height / TALL, radius / CROWN}),
        {.tint = Color{0.85, 0.95, 0.85}.mixed({1, 1, 0.9}, chance), .vegetation = 1});
}

void MapBuilder::_park_shrub(const Record& object, MapParts& parts)
{
    Vector2 point = point_of(object);
    float radius = std::max(float(object.number("size", 1)), 0.6f);
    Vector3 foot = lifted(point, GROUND_Y + float(terrain(*this).height_at(point)));
    parts.brush.push_back({.centre = point, .radius = radius, .height = 1.5 * radius});
    if (!object.flag("begehbar", true))
        parts.solid.add_cylinder(0.85f * radius, 1.5f * radius, Transform::at(foot + UP * (0.75f * radius)));
    constexpr float WIDE = 1.31f, HIGH = 1.16f; // of the bush, for a radius and a height of 1.4
    parts.copies.add("Strauch/Bush-01.glb",
        Transform::of(foot, {0, float(point.x), 0}, {radius / WIDE, radius / HIGH, radius / WIDE}), {.vegetation = 1});
}

void MapBuilder::_hills()
{
    for (Surface& hill : terrain(*this).build_meshes(PLAYFIELD)) {
        if (hill.indices.empty())
            continue;
        Triangles body{hill.places, {hill.indices.begin(), hill.indices.end()}};
        add<StaticBody>(Shape(body, Shape::OPEN), WORLD, "Erhebung");
        if (!has_display())
            continue;
        hill.material = map_material(*this, "ground_detail");
        add<MeshInstance>("Erhebung", share<Mesh>(std::move(hill)));
    }
}
