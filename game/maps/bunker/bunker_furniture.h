#pragma once

#include <string_view>

class DungeonKit;
struct BunkerPlan;
struct BunkerRoom;

// What rooms are used for. Each use has its own paint and things along the walls, so that people know where they are.
struct BunkerUse {
    using Piece = void (*)(DungeonKit&);

    const char* name;         // in the map's data
    const char *wall, *floor; // materials
    Piece pieces[4];          // at a wall 2.5 m wide, in front of which they take 0.55 m
    Piece island;             // in the middle of an open cell: up to 1.6 m long, 1 m wide
    const char* notice;       // on a board, once a room

    static const BunkerUse& of(const BunkerRoom& room);
};

// Doors and the ways between them stay free.
void furnish_bunker_room(const BunkerRoom& room, const BunkerPlan& plan, DungeonKit& kit);
