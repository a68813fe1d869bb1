#pragma once

#include "base/color.h"
#include "scene/node3d.h"

#include <string>

class Environment;
class Label;

void add_studio(Node3D& scene); // sun, sky and a plain floor

// A room of one colour, for what is judged by its shape.
struct Studio {
    Color background{0.56, 0.66, 0.78}, ambient{0.8, 0.82, 0.9};
    float ambient_energy = 0.7f;
    double sun_pitch = -45, sun_yaw = 200; // degrees
    float sun_energy = 1;
    Color floor = CLEAR; // clear: none
    float floor_size = 40;
};
Environment& add_studio(Node3D& scene, const Studio& studio);

Label& add_caption(Node& scene, std::string text); // which keys do what, at the top left
