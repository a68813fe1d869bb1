#include "base/color_text.h"
#include "base/letters.h"
#include "game/core/environment/street_lamps.h"
#include "game/core/map_object.h"
#include "game/looks/effects/vivianit.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/map_props.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/label3d.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

// Things that stand at one point. What one sees are models; what stops people is written here, so that a server needs
// none of them.

namespace {

struct Part {
    enum Form { BOX, CYLINDER } form = BOX;
    Vector3 size;   // of a cylinder: radius, height
    Vector3 middle; // above the foot
    bool is_walk_only = false;
};

struct Furniture {
    const char* type;
    const char* model; // below "objects/Stadt/"
    std::initializer_list<Part> parts = {};
    float seen_to = 120;
};

constexpr auto CYLINDER = Part::CYLINDER;

// In alphabetical order.
const Furniture FURNITURE[] = {
    {"bench", "bank",
        {{.size = {0.14f, 0.42f, 0.42f}, .middle = {-0.75f, 0.21f, 0}},
            {.size = {0.14f, 0.42f, 0.42f}, .middle = {0.75f, 0.21f, 0}},
            {.size = {1.9f, 0.07f, 0.36f}, .middle = {0, 0.455f, 0}, .is_walk_only = true}}},
    {"bollard", "poller", {{CYLINDER, {0.06f, 1, 0}, {0, 0.5f, 0}}}},
    {"bus_stop_sign", "haltestelle", {{CYLINDER, {0.05f, 2.8f, 0}, {0, 1.4f, 0}}}, 160},
    {"concrete_post", "betonpfosten", {{.size = {0.18f, 1.8f, 0.18f}, .middle = {0, 0.9f, 0}}}},
    {"parasol_stand", "schirmstaender"},
    {"sign", "schild", {{CYLINDER, {0.04f, 2.6f, 0}, {0, 1.3f, 0}}}, 160},
    {"tree_bed", "baumscheibe", {}, 60},
    {"utility_box", "verteiler", {{.size = {0.9f, 1.1f, 0.4f}, .middle = {0, 0.55f, 0}}}},
    {"waste_bin", "papierkorb", {{CYLINDER, {0.22f, 0.95f, 0}, {0, 0.48f, 0}}}},
};

Transform place_of(const Record& object, float lift)
{
    static constexpr std::string_view NEVER_TURNED[]
        = {"bollard", "concrete_post", "garden_tree", "parasol_stand", "shrub", "street_lamp", "waste_bin"};
    const bool is_turned = !is_one_of(object.text("type"), NEVER_TURNED);
    return Transform::of(lifted(point_of(object), GROUND_Y + lift), {0, is_turned ? yaw_of(object) : 0, 0});
}

void add_solid(const Part& part, const Transform& place, MapParts& parts)
{
    Triangles& body = part.is_walk_only ? parts.walk : parts.solid;
    Transform middle = place * Transform::at(part.middle);
    if (part.form == CYLINDER)
        body.add_cylinder(part.size.x, part.size.y, middle);
    else
        body.add_box(part.size, middle);
}

void pole(float radius, float height, const Transform& place, MapParts& parts)
{
    add_solid({CYLINDER, {radius, height, 0}, {0, height / 2, 0}}, place, parts);
}

std::string model(const char* name) { return std::string("Stadt/") + name + ".glb"; }

void furniture(const Record& object, MapParts& parts, float lift)
{
    std::string type = object.text("type");
    for (const Furniture& row : FURNITURE)
        if (row.type == type) {
            Transform place = place_of(object, lift);
            for (const Part& part : row.parts)
                add_solid(part, place, parts);
            parts.copies.add(model(row.model), place, {.to = row.seen_to});
        }
}

void bin(const Record& object, MapParts& parts, float lift)
{
    Color color = paint_of(object.text("color"), {0.1, 0.25, 0.55});
    parts.copies.add(model("tonne"), place_of(object, lift), {.tint = color, .to = 90});
}

void bus_mark(const Record& object, MapParts& parts, float)
{
    Transform place = place_of(object, 0);
    place.rows[1][3] = 0.051f; // on the asphalt, whatever the land does
    parts.copies.add(model("busschrift"), place, {.to = 80});
}

void bus_shelter(const Record& object, MapParts& parts, float lift)
{
    Transform place = place_of(object, lift);
    float length = float(object.number("length", 4));
    add_solid({.size = {length, 2.4f, 0.1f}, .middle = {0, 1.2f, 0.75f}}, place, parts);
    parts.copies.add(model("wartehaus"), place * Transform::of({}, {}, {length / 4, 1, 1}), {.to = 220});
}

void car(const Record& object, MapParts& parts, float lift)
{
    static const char* const KINDS[] = {"pkw_kombi", "pkw_klein", "pkw_stufe", "pkw_kombi", "pkw_klein"};
    Transform place = place_of(object, lift);
    add_solid({.size = {1.8f, 1.5f, 4.3f}, .middle = {0, 0.75f, 0}}, place, parts);
    Vector2 point = point_of(object);
    int kind = std::abs(int(nearest(point.x * 7 + point.y * 13))) % 5;
    Color paint = paint_of(object.text("color"), {0.2, 0.2, 0.22});
    parts.copies.add(std::string("Fahrzeuge/") + KINDS[kind] + ".glb", place, {.tint = paint, .to = 260});
}

void garden_tree(const Record& object, MapParts& parts, float lift)
{
    struct Art {
        const char* name;
        const char* model;
        float tall; // of the model
    };
    constexpr Art ARTS[] = {
        {"laub", "Tree-01-3", 9.2f}, {"nadel", "Tree-03-1", 13.2f}, {"kopf", "Kopfbaum", 5}, {"blut", "Tree-04-1", 12}};
    std::string wanted = object.text("art");
    Art art = ARTS[0];
    for (const Art& row : ARTS)
        if (row.name == wanted)
            art = row;
    float height = float(object.number("height", 8));
    Transform place = place_of(object, lift);
    if (!object.flag("begehbar"))
        pole(0.12f + 0.02f * height, height * (wanted == "nadel" ? 0.25f : 0.45f), place, parts);
    float scale = height / art.tall;
    parts.copies.add(std::string("Baum/") + art.model + ".glb", place * Transform::of({}, {}, {scale, scale, scale}),
        {.vegetation = 1});
}

void sandbox(const Record& object, MapParts& parts, float lift)
{
    constexpr float SAND_TOP = 0.18f, RIM = 0.35f;
    Transform place = place_of(object, lift);
    float length = float(object.number("length", 4)), width = float(object.number("width", 4));
    Part sand{.size = {length - 0.24f, SAND_TOP, width - 0.24f}, .middle = {0, SAND_TOP / 2, 0}};
    add_solid(sand, place, parts);
    parts.sand.push_back({place.inverse(), {length / 2 - 0.06, width / 2 - 0.06}});
    if (parts.is_seen)
        parts.seen.add_box(
            sand.size, place * Transform::at(sand.middle), {.material = map_material(parts.map, "sand")});
    for (int side = 0; side < 4; ++side) {
        float along = side % 2 ? width : length, away = side % 2 ? length / 2 : width / 2;
        Transform frame = place * Transform::of({}, {0, float(-side * PI / 2), 0});
        add_solid({.size = {along, RIM, 0.12f}, .middle = {0, RIM / 2, -away}}, frame, parts);
        for (float t = 0.06f; parts.is_seen && t < along - 0.06f; t += 0.125f) {
            float tall = RIM + 0.03f * std::sin(23 * t + float(side));
            parts.details.add(make_cylinder(0.06f, 0.06f, tall, 8),
                frame * Transform::at({t - along / 2, tall / 2, -away}),
                {.material = map_material(parts.map, "palisade"), .to = 70, .fade = 5});
        }
    }
    if (object.flag("slabs") && parts.is_seen)
        for (Vector3 slab :
            {Vector3{-length / 2 + 0.3f, 0.02f, width / 2 + 0.35f}, {-length / 2 - 0.35f, 0.02f, width / 2 - 0.3f}})
            parts.seen.add_box(
                {0.6f, 0.04f, 0.6f}, place * Transform::at(slab), {.material = map_material(parts.map, "concrete")});
}

void shrub(const Record& object, MapParts& parts, float lift) // those of parks are a map's own
{
    float size = float(object.number("size", 1));
    Transform place = place_of(object, lift);
    parts.brush.push_back({.centre = point_of(object), .radius = size, .height = 1.5 * size});
    if (!object.flag("begehbar", true))
        pole(0.85f * size, 1.5f * size, place, parts);
    parts.copies.add("Strauch/Bush-02.glb", place * Transform::of({}, {}, {size, size, size}), {.vegetation = 1});
}

void street_lamp(const Record& object, MapParts& parts, float lift)
{
    constexpr float MODEL_HEIGHT = 4.6f;
    float height = float(object.number("height", 4.6));
    Transform place = place_of(object, lift);
    pole(0.08f, height, place, parts);
    const bool is_tall = height >= 5;
    MapProps::add_lamplight(parts.map, place * Vector3{0, height - 0.2f, 0}, is_tall ? 2.2 : 1.6, is_tall ? 16 : 12);
    parts.copies.add(model("laterne"), place * Transform::of({}, {}, {1, height / MODEL_HEIGHT, 1}), {.to = 300});
}

void street_sign(const Record& object, MapParts& parts, float lift)
{
    Transform place = place_of(object, lift);
    pole(0.04f, 2.6f, place, parts);
    parts.copies.add(model("strassenschild"), place, {.to = 120});
    for (int side : {0, 1}) {
        if (!parts.is_seen)
            break;
        Label3D& name = parts.map.add<Label3D>("", object.text("text", "Strasse"));
        name.size = 32;
        name.metres_per_pixel = 0.1792f / name.size;
        name.color = {0.05, 0.05, 0.05};
        name.facing = Label3D::FIXED;
        name.is_lit = true;
        name.to = 40;
        name.set_local(place * Transform::of({0, 2.4f, side ? -0.02f : 0.02f}, {0, side ? float(PI) : 0, 0}));
    }
}

void vivianit(const Record& object, MapParts& parts, float lift)
{
    Owned<Vivianit> crystal = Vivianit::from_object(object);
    crystal->set_local(place_of(object, lift)); // first, since its body stays where it enters the world
    parts.map.adopt(std::move(crystal));
}

// A board that hangs over the pavement from an arm at the wall, read from both sides. Those of halls are larger.
void shop_sign(const Record& object, MapParts& parts, float lift)
{
    constexpr float THICK = 0.04f;
    const float size = std::max(float(object.number("size", 1)), 0.1f), height = float(object.number("height", 3.2)),
                tall = 0.45f * size;
    if (!parts.is_seen)
        return;
    const Transform place = place_of(object, lift);
    const float width = std::max(float(object.number("width", 2)), 0.3f);
    const StaticBatch::Look rods{.tint = {0.72, 0.72, 0.7}, .to = 60};
    parts.details.add_box({width, tall, THICK}, place * Transform::at({0, height - tall, 0}),
        {.material = map_material(parts.map, "sign_board"), .to = 100 * size});
    if (!object.has("size")) { // the others lie on a wall
        parts.details.add_box({width + 0.25f, 0.03f, 0.03f}, place * Transform::at({0, height, 0}), rods);
        for (float side : {-1.0f, 1.0f})
            parts.details.add_box({0.012f, tall / 2, 0.012f},
                place * Transform::at({side * (width / 2 - 0.15f), height - tall / 4, 0}), rods);
    }
    for (float side : {-1.0f, 1.0f}) {
        Label3D& name = parts.map.add<Label3D>("", object.text("text"));
        name.size = 104;
        name.spacing = 18;
        name.is_bold = true;
        name.metres_per_pixel = 0.2f * size / (name.size * 0.72f);
        name.metres_per_pixel *= std::min((width - 0.3f) / std::max(text_width(name), 0.01f), 1.0f);
        name.color = {1, 0.85, 0.1};
        name.facing = Label3D::FIXED;
        name.to = 50 * size;
        name.set_local(
            place * Transform::of({0, height - tall, side * (THICK / 2 + 0.004f)}, {0, side > 0 ? 0 : float(PI), 0}));
    }
}

// An advertisement that somebody painted onto a gable long ago.
void wall_text(const Record& object, MapParts& parts, float lift)
{
    constexpr int LETTERS = 96;
    if (!parts.is_seen)
        return;
    Label3D& paint = parts.map.add<Label3D>("", object.text("text"));
    paint.size = LETTERS;
    paint.metres_per_pixel = float(object.number("width", 2)) / (text_width(paint) / paint.metres_per_pixel);
    paint.color = color_of(object.text("color"), BLACK).alpha(0.62f);
    paint.facing = Label3D::FIXED;
    paint.is_lit = true;
    paint.is_bold = true;
    paint.to = 90;
    paint.fade = 25;
    paint.set_local(
        place_of(object, lift) * Transform::of({0, float(object.number("height", 4)), -0.03f}, {0, float(PI), 0}));
}

} // namespace

void MapProps::add_lamplight(Node& map, Vector3 place, double energy, float range)
{
    StreetLampLight& light = map.add<StreetLampLight>("", energy); // on servers, too: bots see by it
    light.position = place;
    light.color = {1, 0.82, 0.55};
    light.range = range;
    if (map.has_display())
        light.has_halo = true;
}

const std::initializer_list<PropKind> STREET_FURNITURE = {
    {"bench", furniture},
    {"bin", bin},
    {"bollard", furniture},
    {"bus_mark", bus_mark},
    {"bus_shelter", bus_shelter},
    {"bus_stop_sign", furniture},
    {"car", car},
    {"concrete_post", furniture},
    {"garden_tree", garden_tree},
    {"parasol_stand", furniture},
    {"sandbox", sandbox},
    {"shop_sign", shop_sign},
    {"shrub", shrub},
    {"sign", furniture},
    {"street_lamp", street_lamp},
    {"street_sign", street_sign},
    {"tree_bed", furniture},
    {"utility_box", furniture},
    {"vivianit", vivianit},
    {"wall_text", wall_text},
    {"waste_bin", furniture},
};
