#pragma once

#include "base/owned.h"
#include "math/vector3.h"
#include "models/mesh.h"

class Model;
class Node3D;
enum class ItemKind;

bool is_glow_gun(ItemKind kind);

// Lines that follow both sides of a thing along its length, at a share of its height, and its top if wanted; in the
// model's axes.
Surface glow_lines(const Model& model, float height = 0.76f, bool has_top = false);

// Along the barrel alone: further up a scope would let them hang in the air.
Surface barrel_glow_lines(const Model& model);

// A shock gun, slower or pusher: a toy gun with glowing lines along its sides and a ring round its barrel. It looks
// along -z, its middle at the origin. Nothing for other kinds, and when its model is missing.
Owned<Node3D> build_glow_gun(ItemKind kind);

// The same as it lies in a figure's hand, which is at the origin; and where its barrel ends then.
Owned<Node3D> build_glow_gun_prop(ItemKind kind);
Vector3 glow_gun_muzzle(ItemKind kind);
