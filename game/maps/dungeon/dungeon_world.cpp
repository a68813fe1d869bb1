#include "game/maps/dungeon/dungeon_world.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_decor.h"
#include "game/maps/dungeon/dungeon_effects.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/town/model_boxes.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/session/map_exit.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "physics/physics_body.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Kind = DungeonShell::Kind;
using Corner = DungeonShell::Corner;
constexpr Kind FLOOR = DungeonShell::FLOOR, WALL = DungeonShell::WALL;

constexpr float HALF = DungeonPath::WIDTH / 2, HEIGHT = DungeonPath::HEIGHT, TILE = DungeonShell::TILE;
constexpr double CHUNK = 12;
constexpr float START_X = 30, START_Z = 20, START_HEIGHT = 6;
constexpr float ARENA_RADIUS = 25, ARENA_WALL = 12, ARENA_DOME = 10;
constexpr int ARENA_SEGMENTS = 72, DOORWAY_SEGMENTS = 4;
constexpr double LAMP_FIRST = 6, LAMP_EVERY = 18;
constexpr Color LAMP_COLOR{1.0, 0.92, 0.8};
constexpr float LAMP_ENERGY = 3.4f, LAMP_RANGE = 19;
constexpr float AMBIENT_LIT = 0.4f, AMBIENT_DARK = 0.1f; // one still guesses the walls
constexpr float PORTAL_RADIUS = 1.5f, PORTAL_HEIGHT = 1.6f;

constexpr DungeonArena::Cut ARENA_CUTS[] = {DungeonArena::PORTAL_CUT, DungeonArena::BOSS_CUT};

constexpr float SEAM = 0.003f; // joints lie so much behind the faces they cover

Vector3 around(Vector3 centre, double angle, float radius, float height)
{
    return centre
        + Vector3{static_cast<float>(std::sin(angle)) * radius, height, static_cast<float>(std::cos(angle)) * radius};
}

Corner planar(Vector3 at) { return {at, at.x / TILE, at.z / TILE}; }

void add_flat(DungeonShell& shell, Kind kind, Vector3 low, Vector3 high, Vector3 normal)
{
    shell.quad(kind, planar({low.x, low.y, low.z}), planar({high.x, low.y, low.z}), planar({high.x, low.y, high.z}),
        planar({low.x, low.y, high.z}), normal);
}

void add_wall(DungeonShell& shell, Vector3 from, Vector3 to, float height, Vector3 normal, float u = 0)
{
    float width = from.distance(to) / TILE;
    Vector3 up{0, height, 0};
    shell.quad(WALL, {from, u, 0}, {to, u + width, 0}, {to + up, u + width, -height / TILE},
        {from + up, u, -height / TILE}, normal);
}

} // namespace

bool DungeonWorld::build(GameWorld& world)
{
    world.add<DungeonWorld>(world);
    return true;
}

DungeonWorld::DungeonWorld(GameWorld& world) : Node3D("Dungeon"), _world(world), _concrete(world.has_display())
{
    Vector3 first = path.samples().front(), last = path.samples().back();
    start_center = first + Vector3{7.5f, 0, START_Z / 2};
    boss_center = last - Vector3{0, 0, ARENA_RADIUS};
    portal_position = boss_center + Vector3{ARENA_RADIUS + 2.5f, 0, 0}; // in the chamber behind its door
    entrance_portal_position = start_center + Vector3{13, 0, -5};
}

DungeonWorld::~DungeonWorld() = default;

void DungeonWorld::ready()
{
    if (has_display())
        sight = make<DungeonSight>(path);
    _build_environment();
    _build_corridor();
    rebuild_obstacles(0);
    _build_start_room();
    _build_arena();
    _place_team_spawns();
    _add_portal("Eingangsportal", entrance_portal_position);
    rooms = &add<DungeonRooms>(path);
    for (int room = 0; room < DungeonRooms::DOORS; ++room) {
        const std::string number = std::to_string(room + 1);
        _world.spawn_points.anchors.set("dungeon_raum_" + number, rooms->questgiver_position(room));
        _world.spawn_points.anchors.set("dungeon_eingang_" + number, rooms->entrance_position(room));
    }
    arena = &add<DungeonArena>(boss_center);
    const DungeonDecor& decor = add<DungeonDecor>(path);
    for (std::size_t i = 0; sight && i < decor.sections().size(); ++i)
        sight->add(*decor.sections()[i], DungeonDecor::SECTION * double(i), DungeonDecor::SECTION * double(i + 1));
    set_portal_open(tree().keep<CommandLine>().has("dungeon-portal"), true);
    run = &add<DungeonRun>(*this);
    effects = &add<DungeonEffects>();
    tree().keep<GmMapButtons>().buttons.push_back(
        {"Zaruvirudive-Portal öffnen/schließen (Test, lokal)", [this] { set_portal_open(!is_portal_open()); }});
    add<MapExit>([this](Vector3 place) { return at_portal(place); });
    _world.ground.find_floor = [this](Vector3 point) -> std::optional<Vector3> {
        float floor = floor_y_at(point, point.y);
        if (!std::isfinite(floor))
            return {};
        return Vector3{point.x, floor + 0.05f, point.z};
    };
}

// Questions

Vector3 DungeonWorld::boss_spawn_position() const { return boss_center + Vector3{0, 0.1f, -ARENA_RADIUS - 5}; }

float DungeonWorld::floor_y_at(Vector3 point, float height) const
{
    if (float floor = rooms ? rooms->floor_y(point) : INFINITY; std::isfinite(floor))
        return floor;
    Vector3 from_start = point - start_center;
    if (std::abs(from_start.x) <= START_X / 2 && std::abs(from_start.z) <= START_Z / 2)
        return start_center.y;
    if (point.flat_distance(boss_center) <= ARENA_RADIUS)
        return boss_center.y;
    return path.floor_y_at(point, height);
}

bool DungeonWorld::at_portal(Vector3 point) const
{
    auto is_at = [&](Vector3 portal) {
        return point.flat_distance(portal) < PORTAL_RADIUS && std::abs(point.y - portal.y) < 2.5f;
    };
    return is_at(entrance_portal_position) || (_is_portal_open && is_at(portal_position));
}

void DungeonWorld::set_portal_open(bool is_open, bool at_once)
{
    _is_portal_open = is_open;
    arena->set_portal(is_open, at_once);
}

// Shells

void DungeonWorld::_build_environment()
{
    Environment& air = _world.add<Environment>("Tunnelluft"); // the daylight leaves this one alone
    _environment = air;
    air.background = Environment::COLOR;
    air.background_color = {0.02, 0.025, 0.03};
    air.ambient = {0.42, 0.47, 0.54};
    air.ambient_energy = _ambient = AMBIENT_LIT;
    air.fog = {0.03, 0.035, 0.04};
    air.fog_density = 0.012f;
    air.fog_covers_sky = true;
}

void DungeonWorld::_build_corridor()
{
    Node3D& corridor = add<Node3D>("Gang");
    DungeonShell shell(_concrete);
    int chunk = 0;
    for (int i = 0; i + 1 < path.count(); ++i) {
        if (int next = static_cast<int>(path.arc(i) / CHUNK); next != chunk) {
            shell.finish(corridor, "Stueck" + std::to_string(chunk));
            chunk = next;
        }
        auto at = static_cast<std::size_t>(i);
        Vector3 a = path.samples()[at], b = path.samples()[at + 1];
        const Vector3 left_a = path.beside(i, HALF), left_b = path.beside(i + 1, HALF), right_a = path.beside(i, -HALF),
                      right_b = path.beside(i + 1, -HALF), up{0, HEIGHT, 0};
        auto v_a = static_cast<float>(path.arc(i)) / TILE, v_b = static_cast<float>(path.arc(i + 1)) / TILE;
        constexpr float ACROSS = DungeonPath::WIDTH / TILE;
        // In two halves: the edges may lie higher or lower than the middle.
        for (Vector3 lift : {Vector3{}, up}) {
            const Kind kind = lift.y > 0 ? WALL : FLOOR;
            const Vector3 normal = lift.y > 0 ? -UP : UP;
            const Corner from{a + lift, ACROSS / 2, v_a}, to{b + lift, ACROSS / 2, v_b};
            shell.quad(kind, from, to, {left_b + lift, 0, v_b}, {left_a + lift, 0, v_a}, normal);
            shell.quad(kind, from, to, {right_b + lift, ACROSS, v_b}, {right_a + lift, ACROSS, v_a}, normal);
        }
        for (int side : {1, -1}) {
            if (DungeonZones::opening_between(path.arc(i), path.arc(i + 1), side))
                continue;
            auto way = static_cast<float>(side);
            const Vector3 from = side > 0 ? left_a : right_a, to = side > 0 ? left_b : right_b;
            shell.quad(WALL, {from, v_a, 0}, {to, v_b, 0}, {to + up, v_b, -HEIGHT / TILE},
                {from + up, v_a, -HEIGHT / TILE}, path.side(i) * -way);
        }
    }
    shell.finish(corridor, "Stueck" + std::to_string(chunk));
    _watch_chunks(corridor, "Stueck", CHUNK);
    _build_lamps();
}

// Whose names end with their number.
void DungeonWorld::_watch_chunks(Node3D& parent, const char* name, double longest)
{
    for (int i = 0; sight && i * CHUNK < path.length(); ++i)
        if (Node3D* piece = parent.child<Node3D>(name + std::to_string(i)))
            sight->add(*piece, i * CHUNK, i * CHUNK + longest);
}

void DungeonWorld::_build_lamps()
{
    Node3D& lamps = add<Node3D>("Lampen");
    double due = LAMP_FIRST;
    int number = 0;
    for (int i = 0; i < path.count(); ++i) {
        if (path.arc(i) < due)
            continue;
        due += LAMP_EVERY;
        if (DungeonZones::in_dark_section(path.arc(i)))
            continue;
        Vector3 tangent = path.tangent_at(path.arc(i));
        Node3D* lamp = _add_lamp(lamps, path.samples()[static_cast<std::size_t>(i)] + Vector3{0, 4.5f, 0},
            std::atan2(tangent.x, tangent.z), number++ == 5);
        if (lamp)
            sight->add(*lamp, path.arc(i), path.arc(i));
    }
}

Node3D* DungeonWorld::_add_lamp(Node3D& parent, Vector3 place, float yaw, bool flickers)
{
    if (!has_display())
        return nullptr;
    static const Vector3 STRIP{0.45f, 0.08f, 3.5f};
    Node3D& holder = parent.add<Node3D>("Lampe");
    holder.position = place;
    holder.rotation.y = yaw;
    auto glow = share<Material>();
    glow->albedo = {1.0, 0.95, 0.85};
    glow->is_unshaded = true;
    MeshInstance& strip = holder.add<MeshInstance>("Leuchte", share<Mesh>(make_box(STRIP)));
    strip.material = glow;
    strip.shadow = Visual::NONE;
    PointLight& light = holder.add<PointLight>("Licht");
    light.position.y = -0.6f;
    light.color = LAMP_COLOR;
    light.energy = LAMP_ENERGY;
    light.range = LAMP_RANGE;
    light.steepness = 1.2f;
    light.fade_from = 50;
    if (flickers)
        _flickering = light;
    return &holder;
}

void DungeonWorld::_build_start_room()
{
    Node3D& room = add<Node3D>("Startraum");
    DungeonShell shell(_concrete);
    const Vector3 middle = start_center, door = path.samples().front();
    const float west = middle.x - START_X / 2, east = middle.x + START_X / 2, north = middle.z - START_Z / 2,
                south = middle.z + START_Z / 2, floor = middle.y;
    add_flat(shell, FLOOR, {west, floor, north}, {east, floor, south}, UP);
    add_flat(shell, WALL, {west, floor + START_HEIGHT, north}, {east, floor + START_HEIGHT, south}, -UP);
    add_wall(shell, {west, floor, south}, {east, floor, south}, START_HEIGHT, {0, 0, -1});
    add_wall(shell, {west, floor, north}, {west, floor, south}, START_HEIGHT, {1, 0, 0});
    add_wall(shell, {east, floor, north}, {east, floor, south}, START_HEIGHT, {-1, 0, 0});
    // The corridor begins in this wall's doorway.
    add_wall(shell, {west, floor, north}, {door.x - HALF, floor, north}, START_HEIGHT, {0, 0, 1});
    add_wall(shell, {door.x + HALF, floor, north}, {east, floor, north}, START_HEIGHT, {0, 0, 1});
    add_wall(shell, {door.x - HALF, floor + HEIGHT, north}, {door.x + HALF, floor + HEIGHT, north},
        START_HEIGHT - HEIGHT, {0, 0, 1});
    // A sleeve closes the joint, where the corridor's slope and the room's floor don't meet exactly.
    add_flat(shell, FLOOR, {door.x - HALF, floor - SEAM, north - 0.6f}, {door.x + HALF, floor, north + 0.4f}, UP);
    add_flat(shell, WALL, {door.x - HALF, floor + HEIGHT + 2 * SEAM, north - 0.6f},
        {door.x + HALF, floor, north + 0.4f}, -UP);
    for (float side : {-1.0f, 1.0f}) {
        float x = door.x + side * (HALF + SEAM);
        add_wall(shell, {x, floor, north - 0.6f}, {x, floor, north + 0.4f}, HEIGHT + SEAM, {-side, 0, 0});
    }
    shell.finish(room, "Huelle");
    for (float x : {-9.0f, 9.0f})
        for (float z : {-4.0f, 4.0f})
            _add_lamp(room, middle + Vector3{x, 5.5f, z}, 0);
}

void DungeonWorld::_build_arena()
{
    Node3D& hall = add<Node3D>("Endraum");
    DungeonShell shell(_concrete);
    const Vector3 middle = boss_center;
    const double half_door = std::asin(HALF / ARENA_RADIUS);
    float u = 0;
    auto add_segment = [&](double from, double to, float bottom, bool has_wall) {
        Vector3 a = around(middle, from, ARENA_RADIUS, 0), b = around(middle, to, ARENA_RADIUS, 0);
        Vector3 up{0, ARENA_WALL, 0};
        shell.tri(FLOOR, planar(middle), planar(a), planar(b), UP);
        shell.tri(WALL, planar(middle + up), planar(a + up), planar(b + up), -UP);
        if (has_wall)
            add_wall(shell, a + Vector3{0, bottom, 0}, b + Vector3{0, bottom, 0}, ARENA_WALL - bottom,
                normalized(middle - (a + b) * 0.5f), u);
        u += a.distance(b) / TILE;
    };
    const double step = (TAU - 2 * half_door) / ARENA_SEGMENTS;
    for (int i = 0; i < ARENA_SEGMENTS; ++i) {
        double from = half_door + step * i, centre = from + step / 2;
        bool is_cut = std::any_of(std::begin(ARENA_CUTS), std::end(ARENA_CUTS), [&](const DungeonArena::Cut& cut) {
            return std::abs(wrapped_angle(centre - cut.angle)) <= cut.half_width;
        });
        add_segment(from, from + step, 0, !is_cut);
    }
    for (int i = 0; i < DOORWAY_SEGMENTS; ++i) {
        double from = -half_door + 2 * half_door * i / DOORWAY_SEGMENTS;
        add_segment(from, from + 2 * half_door / DOORWAY_SEGMENTS, HEIGHT, true);
    }
    const float edge = middle.z + std::sqrt(ARENA_RADIUS * ARENA_RADIUS - HALF * HALF) - 0.4f;
    const float out = path.samples().back().z + 0.6f, floor = middle.y;
    add_flat(shell, FLOOR, {middle.x - HALF, floor - SEAM, edge}, {middle.x + HALF, floor, out}, UP);
    add_flat(shell, WALL, {middle.x - HALF, floor + HEIGHT + 2 * SEAM, edge}, {middle.x + HALF, floor, out}, -UP);
    for (float side : {-1.0f, 1.0f}) {
        float x = middle.x + side * (HALF + SEAM);
        add_wall(shell, {x, floor, edge}, {x, floor, out}, HEIGHT + SEAM, {-side, 0, 0});
    }
    shell.finish(hall, "Huelle");
    for (int i = 0; i < 6; ++i) {
        double angle = i * PI / 3 + 0.5;
        _add_lamp(hall, around(middle, angle, 15, 11.5f), static_cast<float>(angle));
    }
    _add_lamp(hall, middle + Vector3{0, 11.5f, 0}, 0);
}

void DungeonWorld::_place_team_spawns()
{
    Node* markers = _world.child("TeamSpawns");
    if (!markers)
        markers = &_world.add<Node3D>("TeamSpawns");
    for (int team = 0; team < Teams::COUNT; ++team) {
        Node3D* marker = markers->child<Node3D>(Teams::SPAWN_NODES[team]);
        if (!marker)
            marker = &markers->add<Node3D>(Teams::SPAWN_NODES[team]);
        marker->position = start_center + Vector3{-10 + 6 * static_cast<float>(team), 0.1f, 4};
    }
}

// Portals

void DungeonWorld::_add_portal(const char* name, Vector3 floor)
{
    Node3D& portal = add<Node3D>(name);
    portal.position = floor + Vector3{0, PORTAL_HEIGHT, 0};
    if (!has_display())
        return;
    constexpr Color BLUE{0.45, 0.8, 1.0};
    MeshInstance& ring = portal.add<MeshInstance>("Ring", share<Mesh>(make_torus(1.25f, 1.6f)));
    ring.rotation.z = static_cast<float>(PI / 2);
    ring.material = share<Material>();
    ring.material->albedo = {0.4, 0.75, 1.0};
    ring.material->emission = {0.3, 0.7, 1.0};
    ring.material->emission_energy = 2.5f;
    MeshInstance& field = portal.add<MeshInstance>("Feld", share<Mesh>(make_plate(2.6f, 2.6f)));
    field.rotation.y = static_cast<float>(PI / 2);
    field.material = share<Material>();
    field.material->albedo = BLUE.alpha(0.35);
    field.material->blend = Material::ALPHA;
    field.material->sides = Material::BOTH;
    field.material->is_unshaded = true;
    PointLight& light = portal.add<PointLight>("Licht");
    light.color = BLUE;
    light.energy = 2.2f;
    light.range = 14;
}

// Obstacles

void DungeonWorld::rebuild_obstacles(int layout_seed)
{
    _layout_seed = layout_seed;
    _layout = make<DungeonLayout>(path, layout_seed, [this](const char* model) {
        const Box3* box = model_box(*this, std::string(model).substr(std::string_view("objects/").size()));
        return box ? *box : Box3{{-0.5f, 0, -0.5f}, {0.5f, 1, 0.5f}};
    });
    if (Node* old = child("Hindernisse"))
        old->remove();
    Node3D& obstacles = add<Node3D>("Hindernisse");
    std::vector<DungeonShell> pieces(static_cast<std::size_t>(path.length() / CHUNK) + 1, DungeonShell(_concrete));
    for (const DungeonCoverPoint& cover : _layout->cover_points)
        pieces[static_cast<std::size_t>(cover.arc / CHUNK)].wall_box(
            cover.pos, {cover.length, cover.height, DungeonLayout::COVER_THICKNESS}, cover.yaw);
    for (const ArcSpan& gallery : _layout->galleries)
        _build_gallery(gallery, pieces[static_cast<std::size_t>(gallery.from / CHUNK)]);
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (!pieces[i].is_empty())
            pieces[i].finish(obstacles, "Teil" + std::to_string(i));
    _watch_chunks(obstacles, "Teil", DungeonLayout::GALLERY_LENGTH + CHUNK);
    _place_props(obstacles);
    lanes.forget();
}

// A walkway along the wall, with a ramp at each end and something to hide behind.
void DungeonWorld::_build_gallery(const ArcSpan& gallery, DungeonShell& shell)
{
    constexpr float TOP = DungeonLayout::GALLERY_HEIGHT, RAMP = DungeonLayout::GALLERY_RAMP;
    const auto side = static_cast<float>(gallery.side);
    auto height_at = [&](double arc) {
        double way = std::min(arc - gallery.from, gallery.to - arc);
        return static_cast<float>(clamp(TOP * way / RAMP, 0.0, static_cast<double>(TOP)));
    };
    int last = path.index_at(gallery.to);
    for (int i = std::max(path.index_at(gallery.from) - 1, 0); i < last; ++i) {
        Corner inner[2], outer[2], foot[2];
        for (int k : {0, 1}) {
            Vector3 up{0, height_at(path.arc(i + k)), 0};
            auto v = static_cast<float>(path.arc(i + k)) / TILE;
            Vector3 edge = path.beside(i + k, side * (HALF - DungeonLayout::GALLERY_WIDTH));
            inner[k] = {edge + up, 0, v};
            outer[k] = {path.beside(i + k, side * HALF) + up, DungeonLayout::GALLERY_WIDTH / TILE, v};
            foot[k] = {edge, 0, v};
        }
        shell.quad(FLOOR, inner[0], inner[1], outer[1], outer[0], UP);
        auto upright = [](Corner corner, float height) { return Corner{corner.at, corner.v, -height / TILE}; };
        shell.quad(WALL, upright(foot[0], 0), upright(foot[1], 0), upright(inner[1], inner[1].at.y - foot[1].at.y),
            upright(inner[0], inner[0].at.y - foot[0].at.y), path.side(i) * -side);
    }
    for (double arc = gallery.from + 15; arc + 2 <= gallery.to - 13; arc += 5) {
        Vector3 at = path.beside(arc, side * (HALF - DungeonLayout::GALLERY_WIDTH + 0.2f));
        Vector3 tangent = path.tangent_at(arc);
        shell.wall_box(at + Vector3{0, TOP, 0}, {4, 1.1f, 0.25f}, std::atan2(tangent.x, tangent.z));
    }
}

void DungeonWorld::_place_props(Node3D& parent)
{
    double start = passed_seconds();
    Node3D& objects = parent.add<Node3D>("Objekte");
    for (const DungeonProp& prop : _layout->props) {
        StaticBody& body = objects.add<StaticBody>(Shape::box(prop.box.size(), prop.box.middle()), WORLD, "Objekt");
        body.position = prop.place;
        body.rotation.y = prop.yaw;
        body.place();
        if (!has_display())
            continue;
        if (Shared<const Model> model = Model::load(prop.model))
            body.adopt(build_model(*model));
        const double arc = path.nearest_arc(prop.place, prop.place.y);
        sight->add(body, arc - 4, arc + 4);
    }
    std::string vehicles;
    for (double arc : _layout->vehicle_arcs)
        vehicles += (vehicles.empty() ? "" : ", ") + format("%.0f", arc);
    print("Dungeon: %d Objekte im Gang, Fahrzeuge bei %s (%d ms)", _layout->props.size(), vehicles,
        static_cast<int>((passed_seconds() - start) * 1000));
}

// Light

void DungeonWorld::frame(double seconds)
{
    if (!has_display())
        return;
    _hide_what_is_behind_walls();
    _update_darkness(seconds);
    if (PointLight* light = _flickering.get()) {
        double t = tree().seconds();
        light->energy = LAMP_ENERGY * static_cast<float>(0.55 + 0.45 * std::abs(std::sin(23 * t) * std::sin(7.3 * t)));
    }
}

void DungeonWorld::_hide_what_is_behind_walls()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    // Also for who stands in a side room or hall.
    const Vector3 feet = camera->world_position() - UP * 1.7f;
    const auto nearest = std::min_element(path.samples().begin(), path.samples().end(),
        [&](Vector3 a, Vector3 b) { return a.distance(feet) < b.distance(feet); });
    sight->look_from(path.arc(static_cast<int>(nearest - path.samples().begin())));
}

void DungeonWorld::_update_darkness(double seconds)
{
    _dark_check -= static_cast<float>(seconds);
    Camera* camera = current_camera(tree());
    if (_dark_check <= 0 && camera) {
        _dark_check = 0.2f;
        Vector3 eye = camera->world_position();
        double arc = path.nearest_arc(eye, eye.y);
        _is_dark = arc >= 0 && (DungeonZones::in_dark_section(arc - 5) || DungeonZones::in_dark_section(arc + 5));
    }
    _ambient = static_cast<float>(move_toward(_ambient, _is_dark ? AMBIENT_DARK : AMBIENT_LIT, 0.5 * seconds));
    if (Environment* air = _environment.get()) {
        constexpr Color WALLS{0.13, 0.13, 0.12}; // which a polished floor mirrors
        air->ambient_energy = _ambient;
        air->sky_top = air->sky_horizon = air->ground = WALLS.darkened(1 - _ambient / AMBIENT_LIT);
    }
}
