#pragma once

#include "physics/shape.h"
#include "scene/node3d.h"

// Something that rays hit and movers bump into, for as long as it is in the world.
class PhysicsBody : public Node3D {
public:
    // A bit for each kind of thing; who looks or moves says with a mask which kinds concern it. 0: as if it weren't
    // there.
    int layers = 1;

    // Others find a body where it entered the world or was last placed. Call this after moving it.
    void place();
    bool has_moved_lately(double seconds = 1) const;
    // On another machine, which may have hung, it stands elsewhere.
    bool is_in_doubt() const { return opens_by_itself || has_moved_lately(10); }
    bool opens_by_itself = false; // for whoever comes, on each machine at its own time

    // Lets this one through that one, for what moves. The other needn't know.
    void ignore(PhysicsBody& other);
    void heed(const PhysicsBody& other);
    // This body and all it ignores: what its own rays and moves leave out.
    const std::vector<const PhysicsBody*>& ignored() const { return _ignored; }

protected:
    PhysicsBody(std::string name, int layers);
    void enter_world() override; // who overrides these calls them
    void leave_world() override;

private:
    friend class PhysicsWorld;
    std::vector<const PhysicsBody*> _ignored;
    bool _is_ignored = false;
    int _slot = -1;
    double _placed_at = -1e9;
};

// Ground, walls, furniture, doors: whatever has a shape of its own.
class StaticBody : public PhysicsBody {
public:
    explicit StaticBody(Shape shape, int layers = 1, std::string name = "Body");
    const Shape& shape() const { return _shape; }
    void set_shape(Shape shape);

private:
    Shape _shape;
};
