#include "game/maps/village/village_world.h"

#include "base/random.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/json.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sky_light.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/core/map_object_list.h"
#include "game/core/notices.h"
#include "game/core/teams.h"
#include "game/looks/effects/fire.h"
#include "game/looks/effects/vivianit.h"
#include "game/maps/town/map_builder.h"
#include "game/maps/village/shooting_range.h"
#include "game/maps/village/village_meadow.h"
#include "game/maps/village/village_music.h"
#include "game/maps/village/village_sky.h"
#include "game/maps/village/village_things.h"
#include "game/maps/village/village_wisps.h"
#include "game/maps/zedivavezid/worn_ground.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/chat/map_marks.h"
#include "game/play/session/map_exit.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HALF = VillageLand::HALF, FENCE = 148, GATE_HALF = 2.5f;
constexpr int TREES = 3500, TREES_MEDIUM = 2200, TREES_LOW = 1200, TREES_OUTSIDE = 40;
constexpr int STEP = 2, OUTSIDE = 10, COLUMNS = 2 * (150 + OUTSIDE) / STEP + 1;
constexpr double NIGHT_FROM = 0.35;

struct Thing {
    const char* kind;
    const char* file; // below "objects/"
    bool is_solid = true;
    float scale = 1;
};
constexpr Thing THINGS[] = {
    {"bank", "zeitreise/gebaeude/Bench.gltf"},
    {"barriere", "zeitreise/Barriere.glb"},
    {"baum", "Baum/Tree-02-2.glb", false, 0.6f},
    {"birke", "Baum/Tree-03-1.glb", false, 0.9f},
    {"brunnen", "zeitreise/Brunnen.glb"},
    {"busch", "Strauch/Bush-01.glb", false},
    {"fass", "zeitreise/gebaeude/Barrel.gltf"},
    {"hahn", "zeitreise/dinge/Hahn.gltf", false},
    {"feld_gruen", "zeitreise/dinge/Feld_Gruen_6x6.gltf", false},
    {"feld_weizen", "zeitreise/dinge/Feld_Weizen_6x6.gltf", false},
    {"fuhrwerk", "zeitreise/gebaeude/Prop_Wagon.gltf"},
    {"heu_eckig", "zeitreise/dinge/Heuballen_eckig.gltf"},
    {"heu_rund", "zeitreise/dinge/Heuballen_rund.gltf"},
    {"huhn_braun", "zeitreise/dinge/Huhn_braun.gltf", false},
    {"huhn_weiss", "zeitreise/dinge/Huhn_weiss.gltf", false},
    {"karren", "zeitreise/gebaeude/Stall_Cart_Empty.gltf"},
    {"kiste", "zeitreise/gebaeude/Crate_Wooden.gltf"},
    {"kuh", "zeitreise/tiere/Cow.glb", false, 0.26f},
    {"pferd", "zeitreise/tiere/Horse.glb", false, 0.26f},
    {"pfosten", "zeitreise/Distanzpfosten.glb"},
    {"podest", "zeitreise/Podest.glb"},
    {"schaf", "zeitreise/tiere/Sheep.glb", false, 0.2f},
    {"schwein", "zeitreise/tiere/Pig.glb", false, 0.15f},
    {"stand", "zeitreise/gebaeude/Stall_Empty.gltf"},
    {"stein1", "zeitreise/gebaeude/Prop_Brick1.gltf"},
    {"stein2", "zeitreise/gebaeude/Prop_Brick2.gltf"},
    {"stein3", "zeitreise/gebaeude/Prop_Brick3.gltf"},
    {"stein4", "zeitreise/gebaeude/Prop_Brick4.gltf"},
    {"tafel_sage", "zeitreise/Gedenktafel.glb"},
    {"traenke", "zeitreise/dinge/Traenke.gltf"},
    {"uhrturm", "zeitreise/gebaeude/Uhrturm.gltf"},
    {"windfahne", "zeitreise/Windfahne.glb"},
    {"zaun", "zeitreise/gebaeude/Prop_WoodenFence_Single.gltf"},
};

// Each has an outer and an inner model, in variants.
constexpr struct {
    const char *kind, *model;
} BUILDINGS[] = {{"haus", "Haus"}, {"scheune", "Scheune"}, {"schuppen", "Schuppen"}};

const char* building_model(const Record& object)
{
    for (const auto& row : BUILDINGS)
        if (object.text("typ") == row.kind)
            return row.model;
    return nullptr;
}

Transform turned(Vector3 at, double yaw, float scale = 1)
{
    return Transform::of(at, {0, float(yaw), 0}, {scale, scale, scale});
}

} // namespace

bool VillageWorld::build(GameWorld& world)
{
    if (world.has_display())
        add_daylight(world, 0.0016f);
    const std::string file = content_path("data/zeitreise_platzierung.json");
    const Record placement = read_json(file);
    if (!file_exists(file))
        warn("Zeitreise: Platzierungsdatei fehlt: %s", file);
    else if (placement.is_empty())
        warn("Zeitreise: Platzierungsdatei unlesbar");
    world.add<VillageWorld>(world, placement);
    return true;
}

VillageWorld::VillageWorld(GameWorld& world, const Record& placement)
    : Node3D("Zeitreise")
    , land(placement)
    , _world(world)
    , _range(add<ShootingRange>())
    , _placement(placement)
{
}

void VillageWorld::enter_world()
{
    _ground();
    MapParts parts(*this);
    _trees(parts);
    _palisade(parts);
    _gate(parts);
    for (const Record& object : _placement.array("objekte").records())
        _thing(object, parts);
    parts.place();
    _place_team_spawns();
    _tell_seats();
    add<MapExit>([](Vector3 place) { return place.z < -146.8f && std::abs(place.x) < 2.2f; });
    _world.ground.hill_height = [this](float x, float z) { return float(land.height_at(x, z)); };
    add<MapBuilder>();
    if (has_display())
        _enliven();
    _world.spawn_points.anchors.set("ausblick", Vector3{}); // the market
    _world.spawn_points.of_map = [this](int team, int slot, const Vector3* from) -> std::optional<Vector3> {
        if (!from)
            return entry_position(slot * Teams::COUNT + team); // friends arrive together, of whatever faction
        const Vector3 place = team_spawn(_world, team) + SpawnPoints::grid(slot);
        return on_ground(place.x, place.z) + UP * 0.1f;
    };
}

void VillageWorld::_ground()
{
    const auto place
        = [&](int column, int row) { return on_ground(column * STEP - HALF - OUTSIDE, row * STEP - HALF - OUTSIDE); };
    std::vector<float> heights;
    for (int row = 0; row < COLUMNS; ++row)
        for (int column = 0; column < COLUMNS; ++column)
            heights.push_back(place(column, row).y);
    Triangles field, ground;
    field.add_height_field(heights, COLUMNS, STEP);
    ground.add(field, Transform::at({-HALF - OUTSIDE, 0, -HALF - OUTSIDE}));
    add<StaticBody>(Shape(ground, Shape::OPEN), WORLD, "GelaendeKollision");
    if (!has_display())
        return;

    Surface surface;
    surface.places = ground.corners;
    surface.indices.assign(ground.faces.begin(), ground.faces.end());
    constexpr int MASK = 1024;
    Pixels mask(MASK, MASK);
    for (int y = 0; y < MASK; ++y)
        for (int x = 0; x < MASK; ++x) {
            constexpr double METRES = 2 * (150 + OUTSIDE);
            const double value
                = land.path_value({((x + 0.5) / MASK - 0.5) * METRES, ((y + 0.5) / MASK - 0.5) * METRES});
            const double worn = std::clamp(1.5 - value, 0.0, 1.0);
            mask.set(x, y, {worn, worn, worn});
        }
    constexpr double SIDE = 2 * (150 + OUTSIDE);
    surface.material = worn_ground(share<Texture>(std::move(mask)), {-SIDE / 2, -SIDE / 2, SIDE, SIDE}, 0.3);
    _show_map();
    add<MeshInstance>("Gelaende", share<Mesh>(std::move(surface)));
    add_far_land(*this);
}

void VillageWorld::_show_map()
{
    constexpr int SIZE = 640;
    constexpr Color MEADOW{0.36, 0.47, 0.22}, WOOD{0.17, 0.28, 0.13}, PATH{0.76, 0.65, 0.45}, ROOF{0.62, 0.24, 0.17};
    Pixels picture(SIZE, SIZE);
    const auto place = [](int pixel) { return (pixel + 0.5) / 2 - SIZE / 4.0; }; // two pixels a metre
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) {
            const Vector2 at{place(x), place(y)};
            const double edge = HALF - std::max(std::abs(at.x), std::abs(at.y));
            picture.set(x, y, land.path_value(at) < 1 ? PATH : edge < 21 ? WOOD : MEADOW);
        }
    constexpr struct {
        const char* kind;
        int half; // pixels
        Color color;
    } MARKS[] = {{"feld_gruen", 6, {0.45, 0.62, 0.25}}, {"feld_weizen", 6, {0.90, 0.78, 0.38}}, {"haus", 7, ROOF},
        {"scheune", 9, ROOF}, {"schuppen", 5, ROOF}, {"stand", 2, {0.9, 0.85, 0.7}}, {"uhrturm", 4, {0.15, 0.15, 0.2}},
        {"zaun", 1, {0.45, 0.38, 0.28}}};
    for (const Record& object : _placement.array("objekte").records())
        for (const auto& mark : MARKS)
            if (object.text("typ") == mark.kind)
                picture.fill(int(object.number("x") * 2) + SIZE / 2 - mark.half,
                    int(object.number("z") * 2) + SIZE / 2 - mark.half, 2 * mark.half, 2 * mark.half, mark.color);
    tree().keep<MapPicture>()
        = {.area = {-SIZE / 4.0, -SIZE / 4.0, SIZE / 2.0, SIZE / 2.0}, .drawn = share<Image>(std::move(picture))};
}

// A belt of wood inside the palisade, thinner towards the village. Everybody bumps into the same trees; on slow
// machines only the first of them have leaves.
// Where leaves would cost too much: between the others it passes for a dead one.
static void add_bare_tree(StaticBatch& seen, const Transform& place, const StaticBatch::Look& look)
{
    constexpr float HIGH = 8;
    seen.add(make_cylinder(0.27f, 0.02f, HIGH, 4, false), place * Transform::at({0, HIGH / 2, 0}), look);
    for (int i = 0; i < 4; ++i) {
        const float along = 2.4f - 0.35f * float(i);
        const Transform branch = Transform::of({0, 2.6f + 1.1f * float(i), 0}, {0.9f, 2.4f * float(i), 0});
        seen.add(make_cylinder(0.07f, 0, along, 3, false), place * branch * Transform::at({0, along / 2, 0}), look);
    }
}

void VillageWorld::_trees(MapParts& parts)
{
    static constexpr const char* KINDS[] = {"Baum/Tree-01-1.glb", "Baum/Tree-01-2.glb", "Baum/Tree-01-3.glb"};
    const auto quality = tree().keep<GraphicsSettings>().effective_quality();
    const int leafy = quality == GraphicsSettings::LOW ? TREES_LOW
        : quality == GraphicsSettings::MEDIUM          ? TREES_MEDIUM
                                                       : TREES;
    const Shared<Material> bark = share<Material>(Material{.name = "Stamm", .albedo = {0.28, 0.24, 0.21}});
    Random random(1862);
    int count = 0;
    for (int attempt = 0; attempt < 20 * TREES && count < TREES; ++attempt) {
        const double x = random.real(-HALF, HALF), z = random.real(-HALF, HALF);
        const double edge = HALF - std::max(std::abs(x), std::abs(z));
        if (edge < 4 || edge > random.real(13.5, 30) || (std::abs(x) < 9 && z < -105))
            continue;
        const auto scale = float(random.real(0.9, 1.5));
        const double yaw = random.real(0, TAU);
        const char* kind = KINDS[random.whole(0, 2)];
        const Vector3 foot = on_ground(x, z);
        parts.solid.add_cylinder(0.35f * scale, 6, Transform::at(foot + UP * 3));
        if (count++ < leafy)
            parts.copies.add(kind, turned(foot, yaw, scale), {.vegetation = 3});
        else if (parts.is_seen)
            add_bare_tree(parts.seen, turned(foot, yaw, scale), {.material = bark, .shadow = Visual::NONE});
    }
    // Seen through the gate, where nobody gets to: without them the world ends there.
    for (int i = 0; i < TREES_OUTSIDE; ++i) {
        const Vector3 foot = on_ground(random.real(-30, 30), -random.real(153, 159));
        parts.copies.add(KINDS[random.whole(0, 2)], turned(foot, random.real(0, TAU), float(random.real(0.9, 1.4))),
            {.vegetation = 3});
        const Vector3 below = on_ground(random.real(-12, 12), -random.real(155, 158));
        parts.copies.add("Strauch/Bush-01.glb", turned(below, random.real(0, TAU), 2), {.vegetation = 3});
    }
}

void VillageWorld::_palisade(MapParts& parts)
{
    constexpr float PIECE = 4, HIGH = 40, THICK = 0.6f, LINE = FENCE + 0.3f;
    const auto piece = [&](double x, double z, double yaw) {
        parts.copies.add("zeitreise/Palisade_4m.glb", turned(on_ground(x, z), yaw));
    };
    for (int i = 0; i < 74; ++i) {
        const float along = -FENCE + PIECE / 2 + PIECE * float(i);
        piece(along, FENCE, 0);
        piece(FENCE, along, PI / 2);
        piece(-FENCE, along, -PI / 2);
        if (std::abs(along) - PIECE / 2 > GATE_HALF)
            piece(along, -FENCE, PI);
    }
    for (float side : {-1.0f, 1.0f})
        parts.copies.add("zeitreise/Palisade_2m.glb", turned(on_ground(side * (GATE_HALF + 0.5f), -FENCE), PI));
    const auto wall = [&](Vector3 size, float x, float z) { parts.solid.add_box(size, Transform::at({x, 15, z})); };
    constexpr float SIDE = 2 * LINE + THICK, NORTH = LINE - 2.2f;
    wall({SIDE, HIGH, THICK}, 0, LINE);
    wall({THICK, HIGH, SIDE}, LINE, 0);
    wall({THICK, HIGH, SIDE}, -LINE, 0);
    for (float side : {-1.0f, 1.0f})
        wall({NORTH, HIGH, THICK}, side * (2.2f + NORTH / 2), -LINE);
    wall({6, HIGH, THICK}, 0, -LINE - 1);
}

void VillageWorld::_gate(MapParts& parts)
{
    const Vector3 foot = on_ground(0, -FENCE);
    parts.copies.add("zeitreise/Torbogen_Holz.glb", turned(foot, 0));
    for (float side : {-1.0f, 1.0f})
        parts.solid.add_box({0.5f, 4.6f, 0.5f}, Transform::at(foot + Vector3{side * GATE_HALF, 2.3f, 0}));
}

// Things

// Benches and stalls.
void VillageWorld::_tell_seats()
{
    for (const Record& object : _placement.array("objekte").records())
        if (const std::string kind = object.text("typ"); kind == "bank" || kind == "stand")
            _world.ground.seats.push_back({{"type", "zr_" + kind}, {"x", object.number("x")}, {"z", object.number("z")},
                {"rot", -object.number("rot")}});
}

void VillageWorld::_thing(const Record& object, MapParts& parts)
{
    const std::string kind = object.text("typ");
    const Vector3 foot = on_ground(object.number("x"), object.number("z"));
    const double yaw = radians(object.number("rot"));
    if (kind == "tafel_sage")
        add<ReadableSign>(object.text("name"), object.text("titel"), object.text("text")).position = foot + UP * 0.5f;
    else if (const std::string text = object.text("text"); !text.empty() && has_display())
        _write(text, kind, turned(foot, yaw));
    if (_range.build(object, turned(foot, yaw), parts))
        return;
    if (const char* name = building_model(object)) {
        const std::string file = std::string("zeitreise/gebaeude/") + name;
        const std::string inside = format("%s_Innen_%d.gltf", file, object.whole("innen", 1));
        VillageThings::model(
            format("%s_Aussen_%d.gltf", file, object.whole("aussen", 1)), turned(foot, yaw), true, parts);
        VillageThings::model(inside, turned(foot, yaw), true, parts);
        return _lamps("objects/" + inside, turned(foot, yaw));
    }
    if (kind == "feuer")
        return VillageThings::fire(object, turned(foot, yaw), parts);
    if (kind == "fackel")
        return VillageThings::torch(object, turned(foot, yaw), parts);
    if (kind == "vivianit") {
        Owned<Vivianit> crystal = Vivianit::from_object(object);
        crystal->set_local(turned(foot, yaw)); // first, since its body stays where it enters the world
        adopt(std::move(crystal));
        return;
    }
    const Transform tilt = Transform::of({}, {0, 0, float(radians(object.number("kippen")))});
    for (const Thing& thing : THINGS)
        if (kind == thing.kind)
            return VillageThings::model(thing.file, turned(foot, yaw, thing.scale) * tilt, thing.is_solid, parts);
}

void VillageWorld::_write(const std::string& text, const std::string& kind, const Transform& place)
{
    const bool is_post = kind == "pfosten", is_board = kind == "tafel";
    Label3D& label = add<Label3D>("Beschriftung", text);
    label.set_local(
        place * Transform::at(is_post ? Vector3{0, 1.16f, 0.055f} : Vector3{0, is_board ? 3.1f : 2.05f, 0.06f}));
    label.facing = Label3D::FIXED;
    label.size = 64;
    label.metres_per_pixel = is_post ? 0.004f : is_board ? 0.011f : 0.006f;
    label.outline = 8;
    label.color = is_post ? Color{0.12, 0.08, 0.04} : Color{0.95, 0.92, 0.8};
    label.outline_color = is_post ? Color{0.9, 0.85, 0.7} : Color{0.05, 0.04, 0.03};
    label.is_lit = true;
    label.to = 60;
}

void VillageWorld::_lamps(const std::string& file, const Transform& place)
{
    const Shared<const Model> model = has_display() ? Model::load(file) : nullptr;
    if (!model)
        return;
    for (const Model::Part& part : model->parts) {
        if (!part.name.starts_with("LICHT_"))
            continue;
        const bool is_chandelier = part.name.starts_with("LICHT_Kronleuchter");
        PointLight& light = add<PointLight>("Nachtlicht");
        light.position = place * model->place_of(part).place();
        light.color = {1.0, 0.68, 0.34};
        light.energy = is_chandelier ? 1.3f : 0.8f;
        light.range = is_chandelier ? 7 : 4.5f;
        light.fade_from = 50;
        light.is_shown = false;
        _night_lights.push_back(&light);
    }
}

// People

void VillageWorld::_place_team_spawns()
{
    constexpr Vector2 PLACES[Teams::COUNT] = {{90, -114}, {-88, -112}, {112, 80}, {-98, 104}};
    Node3D& spawns = _world.add<Node3D>("TeamSpawns");
    for (int team = 0; team < Teams::COUNT; ++team)
        spawns.add<Node3D>(Teams::SPAWN_NODES[team]).position = on_ground(PLACES[team].x, PLACES[team].y) + UP * 0.1f;
}

// What only the eye and the ear need.
void VillageWorld::_enliven()
{
    MeadowPlan meadow(land);
    for (const Record& object : _placement.array("objekte").records())
        meadow.keep_free(object);
    for (const Record& object : map_objects(*this))
        meadow.keep_free(object);
    add<VillageMeadow>(std::move(meadow));

    VillageWisps& wisps = add<VillageWisps>();
    wisps.position = on_ground(-62, 108);
    _night_lights.push_back(&wisps);

    _music = &add<VillageMusic>();
    _music->position = {0, 4, -8};
    VillageSky& sky = add<VillageSky>();
    sky.fest_changed.connect(*this, &VillageWorld::_celebrate);
    call_at_frame_end([this, &sky] { // the managers of the map come after it
        if (QuestManager* quests = _world.part<QuestManager>())
            quests->festivity.connect(sky, &VillageSky::start_fest);
    });
}

void VillageWorld::_celebrate(bool is_fest)
{
    constexpr double FEST_FIRE = 1.6;
    for (Fire& fire : all(FIRES))
        fire.strength = is_fest ? FEST_FIRE : 1;
    _music->celebrate(is_fest);
    if (is_fest)
        show_notice(tree(), "Das Schweifsternfest beginnt! Schau zum Himmel.", 6);
}

Vector3 VillageWorld::entry_position(int slot) const
{
    return on_ground((slot % 5 - 2) * 1.2, -144.5 + slot / 5 * 1.4) + UP * 0.1f;
}

void VillageWorld::frame(double)
{
    if (const DayCycle* day = has_display() ? _world.part<DayCycle>() : nullptr)
        for (Node3D* light : _night_lights)
            light->is_shown = day->darkness_now() > NIGHT_FROM;
}
