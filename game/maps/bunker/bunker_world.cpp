#include "game/maps/bunker/bunker_world.h"

#include "base/letters.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/teams.h"
#include "game/maps/bunker/bunker_air.h"
#include "game/maps/bunker/bunker_enemies.h"
#include "game/maps/bunker/bunker_gate.h"
#include "game/maps/bunker/bunker_map.h"
#include "game/maps/bunker/bunker_materials.h"
#include "game/maps/bunker/bunker_signs.h"
#include "game/maps/town/map_builder.h"
#include "game/play/player/player_character.h"
#include "game/play/session/map_exit.h"
#include "math/placing.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/light.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HALF = 15, PIT = 10, VOID_HALF = 7; // half sides: the hall, the hole in its floor, the one below
constexpr float THICK = 0.5f;
constexpr float PARAPET = 1.1f, PARAPET_WIDTH = 0.15f;
constexpr float STAIR_WIDTH = 2, STEP_RUN = 0.3f;
constexpr int STEPS = 23;
constexpr float STAIR_TOP_X = -9, STAIR_LOW_X = 5.8f;
constexpr float EXIT_HALF = 1.5f, EXIT_HEIGHT = 2.8f;
constexpr float GAP_HALF = 0.7f, GAP_HEIGHT = 2.24f; // for the doors of rooms, which are a little lower

} // namespace

bool BunkerWorld::build(GameWorld& world)
{
    world.add<BunkerWorld>(world);
    return true;
}

BunkerWorld::BunkerWorld(GameWorld& world) : Node3D("Bunker"), _world(world)
{
    for (const Record& object : map_objects(world))
        if (object.text("type") == "bunker_raum")
            _rooms.emplace_back(object);
}

BunkerWorld::~BunkerWorld() = default;

void BunkerWorld::enter_world()
{
    MapParts parts(*this);
    _top_storey(parts);
    _lower_storeys(parts);
    for (int stock : {0, -1, -2})
        _walls(parts, stock);
    add_bunker_gate(*this);
    if (has_display()) {
        _lamps(parts);
        _safe_zones(parts);
        add_bunker_signs(*this, _rooms);
        _air = &add<BunkerAir>();
        _map = make<BunkerMap>(map_objects(_world));
    }
    parts.place();
    _place_team_spawns();
    add<MapBuilder>();
    add<BunkerEnemies>(_world, _rooms);
    add<MapExit>([](Vector3 place) { return place.z < -HALF - 0.2f && std::abs(place.x) < 1.6f; },
        [](Vector3 place) { return place.z < -HALF + 2 && std::abs(place.x) < 2.5f; });
    _world.ground.find_floor = [this](Vector3 point) { return BunkerWorld::floor_at(_world, point); };
}

std::optional<Vector3> BunkerWorld::floor_at(const GameWorld& world, Vector3 point)
{
    RayHit hit = physics(world).ray(point + UP * 1.2f, point - UP * 1.5f, WORLD);
    if (!hit || physics(world).touches({hit.point + UP * 0.55f, 0.45f, 0.9f}, WORLD))
        return {};
    return hit.point + UP * 0.05f;
}

// Shell

void BunkerWorld::_box(MapParts& parts, Vector3 low, Vector3 high, const char* material)
{
    Vector3 size = high - low;
    if (size.x <= 0 || size.y <= 0 || size.z <= 0)
        return;
    parts.solid.add_box(size, Transform::at((low + high) * 0.5f));
    parts.seen.add_box(size, Transform::at((low + high) * 0.5f),
        {.material = bunker_material(*this, material), .shadow = Visual::NONE, .layers = _layer});
}

void BunkerWorld::_floor(MapParts& parts, const Frame& frame)
{
    auto [out, in, top] = frame;
    float bottom = top - THICK;
    _box(parts, {-out, bottom, -out}, {out, top, -in}, "floor");
    _box(parts, {-out, bottom, in}, {out, top, out}, "floor");
    _box(parts, {-out, bottom, -in}, {-in, top, in}, "floor");
    _box(parts, {in, bottom, -in}, {out, top, in}, "floor");
}

void BunkerWorld::_top_storey(MapParts& parts)
{
    constexpr float OUT = HALF + THICK, W = PARAPET_WIDTH / 2;
    _layer = BunkerRoom::shell_layer(0);
    _floor(parts, {OUT, PIT, 0});
    _box(parts, {-OUT, STOREY, -OUT}, {OUT, STOREY + THICK, OUT});
    // The north wall with the way out: a niche that is closed behind, so that nobody falls out of the world.
    _box(parts, {-OUT, 0, -OUT}, {-EXIT_HALF, STOREY, -HALF}, "shell_0");
    _box(parts, {EXIT_HALF, 0, -OUT}, {OUT, STOREY, -HALF}, "shell_0");
    _box(parts, {-EXIT_HALF, EXIT_HEIGHT, -OUT}, {EXIT_HALF, STOREY, -HALF}, "shell_0");
    constexpr float BACK = -OUT - 1, END = BACK - THICK;
    _box(parts, {-EXIT_HALF - THICK, -THICK, END}, {EXIT_HALF + THICK, 0, -OUT}, "floor");
    _box(parts, {-EXIT_HALF - THICK, EXIT_HEIGHT, END}, {EXIT_HALF + THICK, EXIT_HEIGHT + THICK, -OUT});
    _box(parts, {-EXIT_HALF - THICK, 0, END}, {-EXIT_HALF, EXIT_HEIGHT, -OUT});
    _box(parts, {EXIT_HALF, 0, END}, {EXIT_HALF + THICK, EXIT_HEIGHT, -OUT});
    _box(parts, {-EXIT_HALF, 0, END}, {EXIT_HALF, EXIT_HEIGHT, BACK});

    // Railings round the pit, open to the stair.
    _box(parts, {STAIR_TOP_X + STAIR_WIDTH / 2, 0, -PIT - W}, {PIT, PARAPET, -PIT + W});
    _box(parts, {-PIT, 0, PIT - W}, {PIT, PARAPET, PIT + W});
    for (float x : {-PIT, PIT})
        _box(parts, {x - W, 0, -PIT}, {x + W, PARAPET, PIT});
    _stair(parts, STAIR_TOP_X, 0, -PIT, 1);
}

void BunkerWorld::_lower_storeys(MapParts& parts)
{
    constexpr float OUT = PIT + THICK, W = PARAPET_WIDTH / 2, FLOOR = -STOREY;
    _layer = BunkerRoom::shell_layer(-1);
    _floor(parts, {OUT, VOID_HALF, FLOOR});
    for (float x : {-VOID_HALF, VOID_HALF})
        _box(parts, {x - W, FLOOR, -VOID_HALF}, {x + W, FLOOR + PARAPET, VOID_HALF});
    _box(parts, {-VOID_HALF, FLOOR, -VOID_HALF - W}, {VOID_HALF, FLOOR + PARAPET, -VOID_HALF + W});
    _box(parts, {-VOID_HALF, FLOOR, VOID_HALF - W}, {STAIR_LOW_X - STAIR_WIDTH / 2, FLOOR + PARAPET, VOID_HALF + W});
    _stair(parts, STAIR_LOW_X, FLOOR, VOID_HALF, -1);
    _layer = BunkerRoom::shell_layer(-2);
    _box(parts, {-OUT, 2 * FLOOR - THICK, -OUT}, {OUT, 2 * FLOOR, OUT}, "floor");
}

// Down from `top`, towards +z or -z. People walk on a ramp; the steps are for the eye.
void BunkerWorld::_stair(MapParts& parts, float x, float top, float start, float way)
{
    constexpr float RISE = STOREY / STEPS, RUN = STEPS * STEP_RUN, SKIRT = 0.45f; // hides the steps' ends
    const float length = std::sqrt(STOREY * STOREY + RUN * RUN), angle = std::atan2(STOREY, RUN) * way;
    const Vector3 middle{x, top - STOREY / 2, start + way * RUN / 2}, turn{angle, 0, 0}, unit{1, 1, 1};
    const Vector3 down = Transform::of({}, turn, unit) * Vector3{0, -1, 0};
    parts.solid.add_box({STAIR_WIDTH, 0.2f, length}, Transform::of(middle + down * 0.1f, turn, unit));
    // The balustrades lean along the stair, yet end upright beside the railings.
    const Vector3 ahead{0, -STOREY / length, way * RUN / length};
    for (float side : {-1.0f, 1.0f}) {
        Transform place = Transform::from_axes({way, 0, 0}, UP, ahead,
            middle + Vector3{side * (STAIR_WIDTH + PARAPET_WIDTH) / 2, PARAPET / 2 - SKIRT / 2, 0});
        Vector3 size{PARAPET_WIDTH, PARAPET + SKIRT, length};
        parts.solid.add_box(size, place);
        parts.seen.add_box(
            size, place, {.material = bunker_material(*this, "concrete"), .shadow = Visual::NONE, .layers = _layer});
    }
    for (int i = 0; i < STEPS; ++i) {
        float height = top - static_cast<float>(i + 1) * RISE - 0.15f + RISE / 2;
        float z = start + way * (static_cast<float>(i) + 0.5f) * STEP_RUN;
        parts.seen.add_box({STAIR_WIDTH, 0.3f + RISE, STEP_RUN}, Transform::at({x, height, z}),
            {.material = bunker_material(*this, "concrete"), .shadow = Visual::NONE, .layers = _layer});
    }
}

void BunkerWorld::_walls(MapParts& parts, int stock)
{
    _layer = BunkerRoom::shell_layer(stock);
    for (BunkerRoom::Side side : {BunkerRoom::NORTH, BunkerRoom::SOUTH, BunkerRoom::WEST, BunkerRoom::EAST})
        if (stock != 0 || side != BunkerRoom::NORTH) // that one has the way out
            _wall(parts, stock, side);
}

// With a gap wherever a room's door meets it.
void BunkerWorld::_wall(MapParts& parts, int stock, BunkerRoom::Side side)
{
    const float line = stock == 0 ? HALF : PIT, floor = static_cast<float>(stock) * STOREY;
    const float top = floor + STOREY - (stock == 0 ? 0 : THICK); // up to the floor above
    const Vector2 out = BunkerRoom::direction(side);
    std::vector<float> gaps;
    for (const BunkerRoom& room : _rooms)
        for (const BunkerRoom::Door& door : room.doors) {
            double across = door.at.x * out.x + door.at.y * out.y;
            double along = out.x != 0 ? door.at.y : door.at.x;
            bool faces = BunkerRoom::direction(door.side) == Vector2{-out.x, -out.y};
            if (room.stock == stock && faces && std::abs(across - line - THICK) <= 0.6 && std::abs(along) < line - 1)
                gaps.push_back(static_cast<float>(along));
        }
    std::sort(gaps.begin(), gaps.end());
    auto piece = [&](float from, float to, float bottom) {
        if (to <= from)
            return;
        auto near = [&](float along, float way) {
            return out.x != 0 ? Vector3{static_cast<float>(out.x) * way, 0, along}
                              : Vector3{along, 0, static_cast<float>(out.y) * way};
        };
        Vector3 a = near(from, line), b = near(to, line + THICK);
        constexpr const char* PAINTED[] = {"shell_0", "shell_1", "shell_2"};
        _box(parts, lowest(a, b) + UP * (floor + bottom), highest(a, b) + UP * top, PAINTED[-stock]);
    };
    float at = -line - THICK;
    for (float gap : gaps) {
        piece(at, gap - GAP_HALF, 0);
        piece(std::max(at, gap - GAP_HALF), gap + GAP_HALF, GAP_HEIGHT);
        at = std::max(at, gap + GAP_HALF);
    }
    piece(at, line + THICK, 0);
}

// Looks

void BunkerWorld::_lamps(MapParts& parts)
{
    auto lamp = [&](int stock, Vector3 at, Vector3 size, Vector3 light_at) {
        parts.seen.add_box(
            size, Transform::at(at), {.material = bunker_material(*this, "panel"), .shadow = Visual::NONE});
        PointLight& light = add<PointLight>("Lampe");
        light.position = light_at;
        light.color = {1.0, 0.96, 0.86};
        light.layers = BunkerRoom::shell_layer(stock) | 1;
        light.energy = 0.9f;
        light.range = 11;
        light.fade_from = 45;
    };
    for (float x : {-12.5f, 12.5f})
        for (float z : {-12.5f, -4.0f, 4.0f, 12.5f})
            lamp(0, {x, 3.97f, z}, {1.2f, 0.05f, 2.4f}, {x, 3.3f, z});
    for (int stock : {-1, -2})
        for (float x : {-1.0f, 1.0f})
            for (float z : {-5.0f, 5.0f}) {
                float height = static_cast<float>(stock) * STOREY + 3;
                lamp(stock, {x * (PIT - 0.03f), height, z}, {0.06f, 0.25f, 1.2f}, {x * (PIT - 0.8f), height, z});
            }
}

void BunkerWorld::_safe_zones(MapParts& parts)
{
    for (const Record& object : map_objects(_world)) {
        if (object.text("type") != "area" || !object.flag("sicher"))
            continue;
        Vector2 middle = point_of(object);
        auto width = static_cast<float>(object.number("breite", 10)),
             depth = static_cast<float>(object.number("tiefe", 10));
        Vector3 at = lifted(middle, stock_y(object) + 0.012f);
        StaticBatch::Look yellow{.material = bunker_material(*this, "stripe")};
        yellow.shadow = Visual::NONE;
        for (float side : {-0.5f, 0.5f}) {
            parts.seen.add_box({width, 0.01f, 0.12f}, Transform::at(at + Vector3{0, 0, side * depth}), yellow);
            parts.seen.add_box({0.12f, 0.01f, depth}, Transform::at(at + Vector3{side * width, 0, 0}), yellow);
        }
        Label3D& name = add<Label3D>("", upper_case(object.text("name", "Schleuse")));
        name.size = 64;
        name.color = SAFE_YELLOW;
        name.metres_per_pixel = 0.005f;
        name.position = at + UP * 2.6f;
    }
}

void BunkerWorld::_place_team_spawns()
{
    constexpr Vector3 PLACES[Teams::COUNT]
        = {{-13.5f, 0.1f, 11.5f}, {9.5f, 0.1f, 11.5f}, {-13.5f, 0.1f, -12.5f}, {9.5f, 0.1f, -12.5f}};
    Node3D& spawns = _world.add<Node3D>("TeamSpawns");
    for (int team = 0; team < Teams::COUNT; ++team)
        spawns.add<Node3D>(Teams::SPAWN_NODES[team]).position = PLACES[team];
    _world.spawn_points.anchors.set(
        "ausblick", (PLACES[Teams::BLUE] + PLACES[Teams::GREEN]) * 0.5f); // the hall between them
}

// While somebody plays here

void BunkerWorld::frame(double seconds)
{
    constexpr float EYES = 1.6f; // above the floor, in a preview
    if (!has_display())
        return;
    Vector3 feet;
    if (const PlayerCharacter* player = first(LOCAL_PLAYER)) { // not his drone, nor whoever looks at him
        if (!player->is_alive())
            return;
        feet = player->position;
    } else if (const Camera* camera = current_camera(tree())) {
        feet = camera->world_position() - UP * EYES;
    } else {
        return;
    }
    _air->set_mood(_light_at(feet), seconds);
    _map->show(tree(), feet.y);
}

double BunkerWorld::_light_at(Vector3 point) const
{
    double light = 1;
    for (const BunkerRoom& room : _rooms)
        if (room.rect.contains({point.x, point.z}) && point.y > room.floor() - 1 && point.y < room.floor() + 3)
            light = room.light;
    return light;
}
