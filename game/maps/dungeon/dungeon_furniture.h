#pragma once

#include <string_view>

class DungeonKit;

// What stands in a side room of that theme. The room is 10 m wide and 12 m deep, its doorway at z = 0.
void furnish_dungeon_room(std::string_view theme, DungeonKit& kit);
// The hall where everybody arrives, told from the middle of its floor: 30 m long, 20 m wide and 6 m high.
void furnish_dungeon_start(DungeonKit& kit);
