#pragma once

#include "scene/node.h"

// Draws the 3D picture smaller while it stutters, and larger again after a long smooth stretch; never larger than the
// player chose. Acts only while he allows it.
class ResolutionGovernor : public Node {
public:
    ResolutionGovernor() : Node("ResolutionGovernor") {}

private:
    void frame(double seconds) override;
    void _set_scale(double scale);

    double _window_seconds = 0, _good_seconds = 0, _since_change = 0;
    int _window_frames = 0;
    double _base = -1, _scale = -1; // below 0: not acting
};
