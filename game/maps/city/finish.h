#pragma once

#include "math/vector3.h"
#include "models/material.h"

// What walls, floors and things of a building look like from near.
struct Finish {
    Color color;
    float roughness = 0.9f;
    const char* picture = nullptr; // laid on from three sides
    float repeats = 0;             // a metre
    float metallic = 0;
    float open = 1;  // share of the sky that is seen from there; 1 is outdoors, where weather leaves its marks
    Vector3 bounced; // light of lamps that walls and floor throw back into every corner
};
Shared<Material> material_of(const Finish& finish);
