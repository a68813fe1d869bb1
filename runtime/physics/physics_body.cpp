#include "physics/physics_body.h"

#include "physics/physics_world.h"
#include "scene/tree.h"

#include <algorithm>

PhysicsBody::PhysicsBody(std::string name, int layers) : Node3D(std::move(name)), layers(layers), _ignored{this} {}

void PhysicsBody::enter_world() { physics(*this)._add(*this); }

void PhysicsBody::leave_world()
{
    PhysicsWorld& world = physics(*this);
    world._drop(*this);
    if (_is_ignored)
        world._forget(*this);
}

void PhysicsBody::place()
{
    if (_slot < 0)
        return;
    _placed_at = tree().seconds();
    physics(*this)._place(*this);
}

bool PhysicsBody::has_moved_lately(double seconds) const { return tree().seconds() - _placed_at < seconds; }

void PhysicsBody::ignore(PhysicsBody& other)
{
    if (std::find(_ignored.begin(), _ignored.end(), &other) == _ignored.end())
        _ignored.push_back(&other);
    other._is_ignored = true;
}

void PhysicsBody::heed(const PhysicsBody& other)
{
    if (&other != this)
        std::erase(_ignored, &other);
}

StaticBody::StaticBody(Shape shape, int layers, std::string name)
    : PhysicsBody(std::move(name), layers)
    , _shape(std::move(shape))
{
}

void StaticBody::set_shape(Shape shape)
{
    _shape = std::move(shape);
    place();
}
