#pragma once

#include "gui/drop_down.h"

// The four factions and the uniforms, to choose from.
std::vector<DropDown::Item> faction_items(const char* pattern = "%s (Spawn %s)"); // name, where it starts
std::vector<std::string> uniform_names();
const Image* faction_icon(int faction); // a square in its colour
