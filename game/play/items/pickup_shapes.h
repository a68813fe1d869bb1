#pragma once

class Node3D;
class Record;
enum class PickupKind;

// How a pickup looks: `look` is its spawn record. Machines with a display only.
void add_pickup_shape(Node3D& pickup, PickupKind kind, const Record& look);
