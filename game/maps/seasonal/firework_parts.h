#pragma once

#include "base/color.h"
#include "base/function.h"
#include "math/vector3.h"

#include <vector>

class Node3D;
class Particles;

// What fireworks are made of. Places are the parent's; everything goes by itself when it has burnt out.
namespace FireworkParts {
const std::vector<Color>& colors();

struct Sparks {
    Vector3 place;
    int amount = 26;
    double lifetime = 1;
    float spread = 0; // degrees
    float slowest = 1, fastest = 1;
    float gravity = 0;
    Color color = WHITE;
    float smallest = 1, largest = 1;
};
// Upwards, until somebody tells them to stop. `scale` thins them out.
Particles& add_sparks(Node3D& parent, const Sparks& sparks, double scale);
void turn_through_colors(Particles& sparks); // each of them, in equal steps without blending

struct Rocket {
    Vector3 start;
    float height;
    double time;
    Vector3 drift;
};
void launch_rocket(Node3D& parent, const Rocket& rocket, double scale, Function<void(Vector3 top)> burst);
void burst(Node3D& parent, Vector3 place, Color color, double size, double scale, double rise);
void smoke(Node3D& parent, Vector3 place, double size, double scale, double strength = 0.5);
void steam(Node3D& parent, Vector3 place, double scale); // of a fuse that is put out
void flash(Node3D& parent, Vector3 place, double size);
} // namespace FireworkParts
