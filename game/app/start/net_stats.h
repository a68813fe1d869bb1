#pragma once

#include "scene/node.h"

// Tells the log at intervals what the network carries.
class NetStats : public Node {
public:
    explicit NetStats(double interval); // seconds, at least 1

private:
    void ready() override;
    void frame(double seconds) override;

    double _interval, _left;
};
