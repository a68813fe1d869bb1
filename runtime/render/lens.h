#pragma once

#include "render/matrix4.h"

class Camera;

// Where a camera stands and how wide it sees.
struct Lens {
    // Turned aside by some radians; 0: without limit.
    Lens(const Camera& camera, float aspect, float farthest_of_all, float aside = 0);

    Transform place;                // without its scale
    float left, right, bottom, top; // one metre ahead
    float nearest, farthest;

    Matrix4 clip_from_world() const;
    Matrix4 clip_from_eye() const; // turned only: for places less the camera's
};

struct ShadowMap {
    Vector3 middle; // of the ball that it shows
    float radius = 0;
    Matrix4 clip_from_world;
    Transform texture_from_world; // into its part of the texture
    float depth_of_metre = 0;
};

// For what this camera sees between two distances. It moves by whole pixels only, so that shadows don't crawl. All maps
// are as deep as the farthest needs, so that they differ in place and size alone.
ShadowMap shadow_map(
    const Lens& lens, Vector3 to_sun, float from, float to, float farthest, int number, int count, int size);
