#pragma once

#include "base/owned.h"
#include "math/vector3.h"

class Node3D;
enum class ItemKind;

bool is_glow_gun(ItemKind kind);

// A shock gun, slower or pusher: a toy gun with glowing lines along its sides and a ring round its barrel. It looks
// along -z, its middle at the origin. Nothing for other kinds, and when its model is missing.
Owned<Node3D> build_glow_gun(ItemKind kind);

// The same as it lies in a figure's hand, which is at the origin; and where its barrel ends then.
Owned<Node3D> build_glow_gun_prop(ItemKind kind);
Vector3 glow_gun_muzzle(ItemKind kind);
