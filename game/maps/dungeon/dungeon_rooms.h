#pragma once

#include "game/maps/dungeon/dungeon_door.h"
#include "game/maps/dungeon/dungeon_zones.h"

class DungeonKit;

// Six rooms beside the corridor, where people know the passwords of the blast doors, and the doors themselves.
class DungeonRooms : public Node3D {
public:
    explicit DungeonRooms(const DungeonPath& path);

    static constexpr int DOORS = 6, END_DOOR = 5;
    DungeonDoor& door(int index) { return *_doors[index]; }
    // The nearest one within reach, or -1.
    int door_near(Vector3 point, float reach) const;

    Vector3 entrance_position(int room) const;
    Vector3 questgiver_position(int room) const;
    float floor_y(Vector3 point) const; // infinite: in no room
    double arc_at(Vector3 point) const; // where the room's corridor is; -1: in no room

private:
    struct Room {
        const DungeonPair* pair;
        Node3D* root;
        float door; // where its doorway is, beside the room's middle
        float door_width;
    };
    void ready() override;
    Room _place_room(const DungeonPair& pair);
    const Room* _room_at(Vector3 point) const;
    void _build_room(const Room& room);
    void _build_front(const Room& room, DungeonKit& kit);

    const DungeonPath& _path;
    std::vector<Room> _rooms;
    DungeonDoor* _doors[DOORS] = {};
};
