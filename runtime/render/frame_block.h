#pragma once

#include "models/mesh.h"
#include "render/matrix4.h"

#include <cstdint>

// The same as `Frame` in shaders/frame.glsl, which explains the values.
struct FrameBlock {
    Matrix4 clip_from_eye;
    Transform shadow_rows;
    FourFloats shadow_parts[3], shadow_steps[3];
    FourFloats camera, camera_right, camera_up, camera_forward, lens;
    FourFloats weather;
    FourFloats sun_direction, sun_light, moon_direction, moon_light;
    FourFloats sky_top, sky_horizon, sky_ground, ambient, fog, fog_glow, sky_film;
    FourFloats light_grid, picture, shadow_reach, look, open_sky, bright_side;
    std::uint32_t for_pixels[20]; // two numbers each
};

inline FourFloats four(Vector3 v, float w = 0) { return {v.x, v.y, v.z, w}; }
