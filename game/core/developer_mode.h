#pragma once

#include <string>

class Node;

// With the switch --developer: realms on this machine, and other tools that players don't need.
bool developer_mode(const Node& node);
std::string simulation_folder(); // where the local realm keeps its data, beside the content
