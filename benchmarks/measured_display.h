#pragma once

#include "scene/tree.h"
#include "system/display.h"

// The size that all pictures are measured in.
inline Display& measured_display(Tree& tree)
{
    Display& display = tree.keep<Display>();
    display.width = 960;
    display.height = 540;
    return display;
}
