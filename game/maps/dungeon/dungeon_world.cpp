#include "game/maps/dungeon/dungeon_world.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_decor.h"
#include "game/maps/dungeon/dungeon_effects.h"
#include "game/maps/dungeon/dungeon_hull.h"
#include "game/maps/dungeon/dungeon_obstacles.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/dungeon/portal_door.h"
#include "game/maps/town/model_boxes.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/session/map_exit.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/network.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float AMBIENT_LIT = 0.4f, AMBIENT_DARK = 0.012f;
constexpr float PORTAL_RADIUS = 1.5f, PORTAL_HEIGHT = 1.6f;

} // namespace

bool DungeonWorld::build(GameWorld& world)
{
    world.add<DungeonWorld>(world);
    return true;
}

DungeonWorld::DungeonWorld(GameWorld& world) : Node3D("Dungeon"), concrete(world.has_display()), _world(world)
{
    Vector3 first = path.samples().front(), last = path.samples().back();
    start_center = first + Vector3{7.5f, 0, DungeonHull::START_WIDTH / 2};
    boss_center = last - Vector3{0, 0, DungeonArena::RADIUS};
    portal_position = boss_center + Vector3{DungeonArena::RADIUS + 2.5f, 0, 0}; // in the chamber behind its door
    entrance_portal_position = start_center + Vector3{13, 0, -5};
}

DungeonWorld::~DungeonWorld() = default;

void DungeonWorld::ready()
{
    if (has_display())
        sight = make<DungeonSight>(path);
    _build_environment();
    add<DungeonHull>(*this);
    rebuild_obstacles(0);
    _world.spawn_points.anchors.set("ausblick", path.arc_point(10));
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
    tree().keep<GmPortalSwitch>().press = [this] { set_portal_open(!is_portal_open()); };
    add<MapExit>([this](Vector3 place) { return at_portal(place); });
    _world.ground.find_floor = [this](Vector3 point) -> std::optional<Vector3> {
        float floor = floor_y_at(point, point.y);
        if (!std::isfinite(floor))
            return {};
        return Vector3{point.x, floor + 0.05f, point.z};
    };
}

// Questions

Vector3 DungeonWorld::boss_spawn_position() const { return boss_center + Vector3{0, 0.1f, -DungeonArena::RADIUS - 5}; }

float DungeonWorld::floor_y_at(Vector3 point, float height) const
{
    if (float floor = rooms ? rooms->floor_y(point) : INFINITY; std::isfinite(floor))
        return floor;
    Vector3 from_start = point - start_center;
    if (std::abs(from_start.x) <= DungeonHull::START_LENGTH / 2
        && std::abs(from_start.z) <= DungeonHull::START_WIDTH / 2)
        return start_center.y;
    if (point.flat_distance(boss_center) <= DungeonArena::RADIUS)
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
    arena->portal->open(is_open, at_once);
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
    MeshInstance& field = portal.add<MeshInstance>("Feld", share<Mesh>(make_cylinder(1.3f, 1.3f, 0.01f, 32)));
    field.rotation.z = static_cast<float>(PI / 2);
    field.material = share<Material>();
    field.material->albedo = BLUE.alpha(0.35);
    field.material->blend = Material::ALPHA;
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
        return model_box(*this, std::string(model).substr(std::string_view("objects/").size()));
    });
    if (Node* old = child("Hindernisse"))
        old->remove();
    add<DungeonObstacles>(*this);
    lanes.forget();
}

// Light

void DungeonWorld::frame(double seconds)
{
    if (!has_display())
        return;
    _hide_what_is_behind_walls();
    _update_darkness(seconds);
}

void DungeonWorld::_hide_what_is_behind_walls()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const Vector3 feet = camera->world_position() - UP * 1.7f;
    if (const double arc = rooms->arc_at(feet); arc >= 0) // another stretch may run right behind the room
        return sight->look_from(arc);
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
