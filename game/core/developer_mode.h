#pragma once

class Node;

// With the switch --developer: realms on this machine, and other tools that players don't need.
bool developer_mode(const Node& node);
