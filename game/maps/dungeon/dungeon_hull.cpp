#include "game/maps/dungeon/dungeon_hull.h"

#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_furniture.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/maps/dungeon/dungeon_zones.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

using Kind = DungeonShell::Kind;
using Corner = DungeonShell::Corner;
constexpr Kind FLOOR = DungeonShell::FLOOR, WALL = DungeonShell::WALL;

constexpr float HALF = DungeonPath::WIDTH / 2, HEIGHT = DungeonPath::HEIGHT, TILE = DungeonShell::TILE;
constexpr float ARENA_RADIUS = DungeonArena::RADIUS, ARENA_WALL = DungeonArena::WALL_HEIGHT;
constexpr float START_HEIGHT = 6;
constexpr int ARENA_SEGMENTS = 72, DOORWAY_SEGMENTS = 4;
constexpr double LAMP_FIRST = 6, LAMP_EVERY = 18;
constexpr Color LAMP_COLOR{1.0, 0.92, 0.8};
constexpr float LAMP_ENERGY = 3.4f, LAMP_RANGE = 19;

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

DungeonHull::DungeonHull(const DungeonWorld& dungeon) : Node3D("Huelle"), _dungeon(dungeon), _path(dungeon.path) {}

void DungeonHull::ready()
{
    _build_corridor();
    _build_lamps();
    _build_start_room();
    _build_arena();
}

void DungeonHull::_build_corridor()
{
    Node3D& corridor = add<Node3D>("Gang");
    DungeonShell shell(_dungeon.concrete);
    int chunk = 0;
    for (int i = 0; i + 1 < _path.count(); ++i) {
        if (int next = static_cast<int>(_path.arc(i) / DungeonSight::CHUNK); next != chunk) {
            shell.finish(corridor, "Stueck" + std::to_string(chunk));
            chunk = next;
        }
        auto at = static_cast<std::size_t>(i);
        Vector3 a = _path.samples()[at], b = _path.samples()[at + 1];
        const Vector3 left_a = _path.beside(i, HALF), left_b = _path.beside(i + 1, HALF),
                      right_a = _path.beside(i, -HALF), right_b = _path.beside(i + 1, -HALF), up{0, HEIGHT, 0};
        auto v_a = static_cast<float>(_path.arc(i)) / TILE, v_b = static_cast<float>(_path.arc(i + 1)) / TILE;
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
            if (DungeonZones::opening_between(_path.arc(i), _path.arc(i + 1), side))
                continue;
            auto way = static_cast<float>(side);
            const Vector3 from = side > 0 ? left_a : right_a, to = side > 0 ? left_b : right_b;
            shell.quad(WALL, {from, v_a, 0}, {to, v_b, 0}, {to + up, v_b, -HEIGHT / TILE},
                {from + up, v_a, -HEIGHT / TILE}, _path.side(i) * -way);
        }
    }
    shell.finish(corridor, "Stueck" + std::to_string(chunk));
    if (_dungeon.sight)
        _dungeon.sight->add_chunks(corridor, "Stueck");
}

void DungeonHull::_build_lamps()
{
    Node3D& lamps = add<Node3D>("Lampen");
    double due = LAMP_FIRST;
    int number = 0;
    for (int i = 0; i < _path.count(); ++i) {
        if (_path.arc(i) < due)
            continue;
        due += LAMP_EVERY;
        if (DungeonZones::in_dark_section(_path.arc(i)))
            continue;
        Vector3 tangent = _path.tangent_at(_path.arc(i));
        Node3D* lamp = _add_lamp(lamps, _path.samples()[static_cast<std::size_t>(i)] + Vector3{0, 4.5f, 0},
            std::atan2(tangent.x, tangent.z), number++ == 5);
        if (lamp)
            _dungeon.sight->add(*lamp, _path.arc(i), _path.arc(i));
    }
}

Node3D* DungeonHull::_add_lamp(Node3D& parent, Vector3 place, float yaw, bool flickers)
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

void DungeonHull::_build_start_room()
{
    Node3D& room = add<Node3D>("Startraum");
    DungeonShell shell(_dungeon.concrete);
    const Vector3 middle = _dungeon.start_center, door = _path.samples().front();
    const float west = middle.x - START_LENGTH / 2, east = middle.x + START_LENGTH / 2,
                north = middle.z - START_WIDTH / 2, south = middle.z + START_WIDTH / 2, floor = middle.y;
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
    DungeonKit kit(room);
    kit.frame = Transform::at(middle);
    furnish_dungeon_start(kit);
    kit.place();
}

void DungeonHull::_build_arena()
{
    Node3D& hall = add<Node3D>("Endraum");
    DungeonShell shell(_dungeon.concrete);
    const Vector3 middle = _dungeon.boss_center;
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
    const float out = _path.samples().back().z + 0.6f, floor = middle.y;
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

void DungeonHull::frame(double)
{
    if (PointLight* light = _flickering.get()) {
        double t = tree().seconds();
        light->energy = LAMP_ENERGY * static_cast<float>(0.55 + 0.45 * std::abs(std::sin(23 * t) * std::sin(7.3 * t)));
    }
}
