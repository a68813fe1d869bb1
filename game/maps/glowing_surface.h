#pragma once

#include "models/material.h"

// Lamps, signs and stripes underground: their colour is light, as much as the material's emission says.
inline const SurfaceHook GLOWS{"glows", "", R"(
void surface(inout Surface s)
{
    s.emission *= s.albedo;
    s.albedo = vec3(0.0);
})"};
