#pragma once

#include <string_view>

class DungeonKit;

// What stands in a side room of that theme. The room is 10 m wide and 12 m deep, its doorway at z = 0.
void furnish_dungeon_room(std::string_view theme, DungeonKit& kit);
