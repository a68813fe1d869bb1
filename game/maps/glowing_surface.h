#pragma once

#include "models/material.h"

// Lamps, signs and stripes underground: their colour is light.
inline const SurfaceHook GLOWS{"glows", "", R"(
void surface(inout Surface s)
{
    s.emission = s.albedo * 2.5;
    s.albedo = vec3(0.0);
})"};
