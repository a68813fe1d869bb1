#pragma once

#include "base/function.h"
#include "math/vector3.h"
#include "scene/node.h"

// Where one leaves a map for the home town by walking out. Who arrives there must first step away from it.
class MapExit : public Node {
public:
    // Companions of whoever leaves from a place `near` it come along; without one, from a step beside it.
    explicit MapExit(Function<bool(Vector3 place)> is_out, Function<bool(Vector3 place)> near = nullptr);

private:
    void ready() override;
    void frame(double seconds) override;
    bool _was_near(Vector3 place) const;

    Function<bool(Vector3)> _is_out, _near;
    bool _is_armed = false;
};
