#pragma once

#include "scene/node.h"

// Tells the snow who walks on it.
class SnowWalkers : public Node {
public:
    SnowWalkers() : Node("SnowWalkers") {}

private:
    void frame(double seconds) override;
    double _left = 0;
};
