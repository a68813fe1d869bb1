#pragma once

#include "models/material.h"
#include "scene/group.h"
#include "scene/node.h"

// Changes the finished picture of the window, below the interface. Its hook's surface text holds
//
//     vec3 filtered(vec2 at) { return screen(at).rgb; }
//
// `at` runs from the bottom left; `screen` gives display colours; seconds() and the frame block are there, too.
class ScreenFilter : public Node {
public:
    ScreenFilter(std::string name, const SurfaceHook& hook);

    bool is_on = true;
    Material material; // of it only values, pictures and switches
};

inline const Group<ScreenFilter> SCREEN_FILTERS{"screen_filters"};
