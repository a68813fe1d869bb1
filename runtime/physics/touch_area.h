#pragma once

#include "physics/shape.h"
#include "scene/node3d.h"
#include "scene/signal.h"

class CapsuleBody;

// Notices who stands in it. Nothing bumps into it and no ray finds it.
class TouchArea : public Node3D {
public:
    TouchArea(Shape shape, int mask, std::string name = "Area"); // the shape being closed

    Signal<CapsuleBody&> entered, left;       // in the area's own step; bodies that leave the world don't tell
    std::vector<CapsuleBody*> inside() const; // now

private:
    void step(double seconds) override;

    Shape _shape;
    int _mask;
    std::vector<Handle<CapsuleBody>> _inside;
};
