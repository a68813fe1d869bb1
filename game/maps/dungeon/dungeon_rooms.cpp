#include "game/maps/dungeon/dungeon_rooms.h"

#include "game/maps/dungeon/dungeon_furniture.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "math/scalar.h"

#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr float HALF = DungeonPath::WIDTH / 2, DEPTH = 12, HEIGHT = 3.8f, DOOR_HEIGHT = 3.2f;
constexpr float FRONT
    = 0.2f; // the room's own boxes begin so far behind the corridor's wall, which isn't quite straight
constexpr float INFINITE = std::numeric_limits<float>::infinity();
const Vector3 NOWHERE{INFINITE, INFINITE, INFINITE};

} // namespace

DungeonRooms::DungeonRooms(const DungeonPath& path) : Node3D("Seitenraeume"), _path(path)
{
    int number = 0;
    for (const DungeonPair& pair : DUNGEON_PAIRS) {
        _rooms.push_back(_place_room(pair));
        if (pair.gate > 0) {
            _doors[number] = &add<DungeonDoor>(path, number + 1, pair.name, pair.gate);
            ++number;
        }
    }
    _doors[END_DOOR] = &add<DungeonDoor>(path, DOORS, "ENDRAUM", END_GATE_ARC);
}

// Its doorway follows the gap that the corridor's samples really leave in the wall.
DungeonRooms::Room DungeonRooms::_place_room(const DungeonPair& pair)
{
    Vector3 out = _path.side_at(pair.arc) * static_cast<float>(pair.side);
    Node3D& root = add<Node3D>(std::string("Raum_") + pair.name);
    root.position = _path.arc_point(pair.arc) + out * HALF;
    root.rotation.y = std::atan2(out.x, out.z);
    double from = 1e9, to = -1e9;
    for (int i = 0; i + 1 < _path.count(); ++i) {
        double a = _path.arc(i), b = _path.arc(i + 1);
        if (b < pair.arc - 6 || a > pair.arc + 6 || !DungeonZones::opening_between(a, b, pair.side))
            continue;
        from = std::min(from, a);
        to = std::max(to, b);
    }
    Vector3 across = cross(UP, out);
    float way = dot(across, _path.tangent_at(pair.arc)) > 0 ? 1.0f : -1.0f;
    return {&pair, &root, static_cast<float>((from + to) / 2 - pair.arc) * way, static_cast<float>(to - from)};
}

void DungeonRooms::ready()
{
    for (const Room& room : _rooms)
        _build_room(room);
}

void DungeonRooms::_build_room(const Room& room)
{
    constexpr auto SOLID = DungeonKit::SOLID;
    constexpr Paint WALL = DungeonKit::WALL, FRAME = DungeonKit::YELLOW;
    const float turned = static_cast<float>(PI);
    DungeonKit kit(*room.root);
    _build_front(room, kit);
    constexpr float LONG = DEPTH + 0.4f - FRONT, MIDDLE = FRONT + LONG / 2;
    kit.box({10.8f, 0.4f, LONG}, {0, -0.2f, MIDDLE}, DungeonKit::FLOOR, SOLID);
    kit.box({10.8f, 0.4f, LONG}, {0, 4, MIDDLE}, WALL, SOLID);
    kit.box({10.8f, 4.6f, 0.4f}, {0, 2.1f, 12.2f}, WALL, SOLID);
    for (float side : {-5.2f, 5.2f})
        kit.box({0.4f, 4.6f, LONG}, {side, 2.1f, MIDDLE}, WALL, SOLID);
    constexpr float BELOW = 0.3f; // the corridor's floor slopes past it
    for (float side : {-1.0f, 1.0f})
        kit.box({0.22f, DOOR_HEIGHT + BELOW, 0.5f},
            {room.door + side * (room.door_width / 2 + 0.1f), (DOOR_HEIGHT - BELOW) / 2, 0}, FRAME);
    kit.box({room.door_width + 0.6f, 0.22f, 0.5f}, {room.door, 3.3f, 0}, FRAME);
    kit.box({room.door_width + 0.2f, 1.8f, 0.4f}, {room.door, 4.1f, 0}, WALL);
    kit.label(room.pair->name, {room.door, 3.8f, -0.28f}, turned, 0.3f);
    kit.label(room.pair->name, {0, 2.7f, 11.98f}, turned, 0.34f);
    for (float x : {-3.0f, 0.0f, 3.0f})
        kit.box({0.3f, 0.06f, 2.2f}, {x, 3.75f, 6}, DungeonKit::glow({1.0, 0.92, 0.78}, 2));
    kit.light({0, 3.3f, 6}, {1.0, 0.92, 0.8}, 1.7f, 12, 1.2f);
    furnish_dungeon_room(room.pair->theme, kit);
    kit.place();
}

// The corridor bends and slopes past the room, whose floor is level: the wall between them follows the corridor's, a
// finger's breadth behind it, and a short ramp leads from one floor to the other.
void DungeonRooms::_build_front(const Room& room, DungeonKit& kit)
{
    constexpr float THICK = 0.4f, GAP = 0.01f, BOTTOM = -0.5f, TOP = DungeonPath::HEIGHT + 0.3f;
    const auto on_wall = [&](int sample) {
        const Vector3 side = _path.side(sample) * static_cast<float>(room.pair->side);
        return room.root->to_local(_path.samples()[static_cast<std::size_t>(sample)] + side * HALF);
    };
    for (int i = _path.index_at(room.pair->arc - 9); _path.arc(i) < room.pair->arc + 9; ++i) {
        Vector3 a = on_wall(i), b = on_wall(i + 1);
        if (a.x > b.x)
            std::swap(a, b);
        if (b.x < -5.4f || a.x > 5.4f)
            continue;
        const bool is_open = DungeonZones::opening_between(_path.arc(i), _path.arc(i + 1), room.pair->side);
        const float bottom = is_open ? DOOR_HEIGHT : BOTTOM;
        Vector3 middle = (a + b) * 0.5f + Vector3{0, 0, GAP + THICK / 2};
        middle.y = (bottom + TOP) / 2;
        kit.box({a.flat_distance(b) + 0.03f, TOP - bottom, THICK}, middle, DungeonKit::WALL, DungeonKit::SOLID,
            std::atan2(a.z - b.z, b.x - a.x));
        if (!is_open)
            continue;
        Surface ramp;
        ramp.places = {a, b, {b.x, 0, FRONT}, {a.x, 0, FRONT}};
        ramp.normals.assign(4, UP);
        ramp.indices = {0, 1, 2, 0, 2, 3};
        kit.add(ramp, DungeonKit::FLOOR, DungeonKit::SOLID);
    }
}

// Questions

int DungeonRooms::door_near(Vector3 point, float reach) const
{
    int nearest = -1;
    for (int i = 0; i < DOORS; ++i) {
        float distance = point.flat_distance(_doors[i]->position);
        if (distance < reach && std::abs(point.y - _doors[i]->position.y) <= 3.5f) {
            reach = distance;
            nearest = i;
        }
    }
    return nearest;
}

Vector3 DungeonRooms::entrance_position(int room) const
{
    return room >= 0 && room < static_cast<int>(_rooms.size()) ? _rooms[static_cast<std::size_t>(room)].root->position
                                                               : NOWHERE;
}

Vector3 DungeonRooms::questgiver_position(int room) const
{
    return room >= 0 && room < static_cast<int>(_rooms.size())
        ? _rooms[static_cast<std::size_t>(room)].root->to_world({0, 0, 9.3f})
        : NOWHERE;
}

const DungeonRooms::Room* DungeonRooms::_room_at(Vector3 point) const
{
    for (const Room& room : _rooms) {
        Vector3 inside = room.root->to_local(point);
        if (std::abs(inside.x) <= 5 && inside.z >= -0.5f && inside.z <= DEPTH + 0.3f && inside.y > -1.5f
            && inside.y < HEIGHT)
            return &room;
    }
    return nullptr;
}

float DungeonRooms::floor_y(Vector3 point) const
{
    const Room* room = _room_at(point);
    return room ? room->root->position.y : INFINITE;
}

double DungeonRooms::arc_at(Vector3 point) const
{
    const Room* room = _room_at(point);
    return room ? room->pair->arc : -1;
}
