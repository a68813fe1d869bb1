#pragma once

#include "scene/node3d.h"

class Bulbs;

// Decorated trees on the squares and in the gardens.
class XmasTrees : public Node3D {
public:
    explicit XmasTrees(Bulbs& bulbs) : Node3D("XmasTrees"), _bulbs(bulbs) {}

    void update(bool is_lit, double night);

private:
    Bulbs& _bulbs;
};
