#include "game/dungeon/dungeon_rooms.h"

#include "game/dungeon/dungeon_furniture.h"
#include "game/dungeon/dungeon_kit.h"
#include "game/dungeon/dungeon_path.h"
#include "math/scalar.h"

#include <cmath>
#include <limits>

namespace {

constexpr float HALF = DungeonPath::WIDTH / 2, DEPTH = 12, HEIGHT = 3.8f, DOOR_HEIGHT = 3.2f;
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
    kit.box({10.8f, 0.4f, 12.4f}, {0, -0.2f, 6}, DungeonKit::FLOOR, SOLID);
    kit.box({10.8f, 0.4f, 12.4f}, {0, 4, 6}, WALL, SOLID);
    kit.box({10.8f, 4.6f, 0.4f}, {0, 2.1f, 12.2f}, WALL, SOLID);
    for (float side : {-5.2f, 5.2f})
        kit.box({0.4f, 4.6f, 12.4f}, {side, 2.1f, 6}, WALL, SOLID);
    kit.box({room.door_width + 0.2f, 1.8f, 0.4f}, {room.door, 4.1f, 0}, WALL, SOLID);
    for (float side : {-1.0f, 1.0f})
        kit.box(
            {0.22f, DOOR_HEIGHT, 0.5f}, {room.door + side * (room.door_width / 2 + 0.1f), DOOR_HEIGHT / 2, 0}, FRAME);
    kit.box({room.door_width + 0.6f, 0.22f, 0.5f}, {room.door, 3.3f, 0}, FRAME);
    kit.label(room.pair->name, {room.door, 3.8f, -0.28f}, turned, 0.3f);
    kit.label(room.pair->name, {0, 2.7f, 11.98f}, turned, 0.34f);
    for (float x : {-3.0f, 0.0f, 3.0f})
        kit.box({0.3f, 0.06f, 2.2f}, {x, 3.75f, 6}, DungeonKit::glow({1.0, 0.92, 0.78}));
    kit.light({0, 3.3f, 6}, {1.0, 0.92, 0.8}, 1.7f, 12, 1.2f);
    furnish_dungeon_room(room.pair->theme, kit);
    kit.place();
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

float DungeonRooms::floor_y(Vector3 point) const
{
    for (const Room& room : _rooms) {
        Vector3 inside = room.root->to_local(point);
        if (std::abs(inside.x) <= 5 && inside.z >= -0.5f && inside.z <= DEPTH + 0.3f && inside.y > -1.5f
            && inside.y < HEIGHT)
            return room.root->position.y;
    }
    return INFINITE;
}
