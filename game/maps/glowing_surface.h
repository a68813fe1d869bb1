#pragma once

#include "models/material.h"

// Lamps, signs and stripes underground: their colour is light, as much as the material's emission says. What is merged
// says by its alpha which share of that.
inline const SurfaceHook GLOWS{"glows", "", R"(
void surface(inout Surface s)
{
    s.emission *= s.albedo * v_color.a;
    s.albedo = vec3(0.0);
    s.alpha = 1.0;
})"};
