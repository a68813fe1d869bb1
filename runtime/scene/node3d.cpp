#include "scene/node3d.h"

const Node3D* Node3D::_outer() const { return above<Node3D>(); }

void Node3D::set_local(const Transform& transform)
{
    position = transform.place();
    rotation = transform.rotation();
    scale = transform.scale();
}

Transform Node3D::world() const
{
    const Node3D* outer = _outer();
    return outer ? outer->world() * local() : local();
}

void Node3D::set_world(const Transform& transform)
{
    const Node3D* outer = _outer();
    set_local(outer ? outer->world().inverse() * transform : transform);
}

Vector3 Node3D::world_position() const
{
    const Node3D* outer = _outer();
    return outer ? outer->world() * position : position;
}

void Node3D::look_at(Vector3 target)
{
    Vector3 size = scale;
    set_world(Transform::looking(world_position(), target));
    scale = size;
}

bool Node3D::is_shown_in_world() const
{
    for (const Node3D* node = this; node; node = node->_outer())
        if (!node->is_shown)
            return false;
    return true;
}
