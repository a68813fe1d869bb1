#include "scene/node3d.h"

#include "scene/outer.h"

#include <cstdint>
#include <typeinfo>

// Thousands ask in every picture, and there are few kinds of nodes: a dynamic_cast each time would take a tenth of it.
static bool has_place(const Node& node)
{
    struct Kind {
        const std::type_info* type;
        bool has_place;
    };
    static thread_local Kind known[512];
    const std::type_info* type = &typeid(node);
    Kind& kind = known[(reinterpret_cast<std::uintptr_t>(type) >> 4) % 512];
    if (kind.type != type)
        kind = {type, dynamic_cast<const Node3D*>(&node) != nullptr};
    return kind.has_place;
}

const Node3D* outer_of(const Node& node)
{
    const Node* above = node.parent();
    while (above && !has_place(*above))
        above = above->parent();
    return static_cast<const Node3D*>(above);
}

const Node3D* Node3D::_outer() const { return outer_of(*this); }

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
