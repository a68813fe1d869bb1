#pragma once

#include "math/transform.h"
#include "scene/node.h"

// A node with a place. Radians; it turns by yaw, then pitch, then roll, and looks along -z.
class Node3D : public Node {
public:
    using Node::Node;

    Vector3 position;
    Vector3 rotation; // x pitch, y yaw, z roll
    Vector3 scale{1, 1, 1};
    bool is_shown = true; // with all that hangs below

    Transform local() const { return Transform::of(position, rotation, scale); }
    void set_local(const Transform& transform);
    Transform world() const;
    void set_world(const Transform& transform);

    Vector3 world_position() const;
    Vector3 to_world(Vector3 local) const { return world() * local; }
    Vector3 to_local(Vector3 world) const { return this->world().inverse() * world; }
    void look_at(Vector3 target); // in the world
    bool is_shown_in_world() const;

private:
    const Node3D* _outer() const; // nodes without a place in between change nothing
};
