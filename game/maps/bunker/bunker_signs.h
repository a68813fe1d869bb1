#pragma once

#include <vector>

struct BunkerRoom;
class Node3D;

// Names at doors, the way out from within each room, storeys, pipes: what people find their way by.
void add_bunker_signs(Node3D& bunker, const std::vector<BunkerRoom>& rooms);
