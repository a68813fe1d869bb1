/*
 * Keeps spent pellets on the ground as instances of one mesh. fall_from() finds the world's layer,
 * if it has one, and _lay() casts a ray down and writes the pellet into the next slot with its
 * landing time. frame() only passes the clock to the shader, which does the shrinking, so old
 * pellets cost no work here.
 */
#include "game/looks/effects/lying_bbs.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "models/material.h"
#include "models/shapes.h"
#include "physics/physics_world.h"
#include "render/environment.h"
#include "scene/tree.h"

constexpr float RADIUS = 0.014f, MAX_DROP = 4;

// Its first number says when it landed.
static const SurfaceHook SHRINKING{"lying_bb", R"(
uniform vec4 now;
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float size = 1.0 - smoothstep(112.0, 120.0, now.x - numbers.x);
    world -= local * (1.0 - size);
})",
    ""};

LyingBBs::LyingBBs() : InstancedMesh("LiegendeBBs", share<Mesh>(make_sphere(RADIUS, 8, 4)))
{
    material = share<Material>();
    material->roughness = 0.35f;
    material->specular = 0.6f;
    material->hook = &SHRINKING;
    material->set("now", 0);
    shadow = NONE;
}

void LyingBBs::frame(double) { material->set("now", static_cast<float>(tree().seconds())); }

void LyingBBs::fall_from(const Node& near, Vector3 point, Color color)
{
    if (auto* layer = world_of(near).part<LyingBBs>())
        layer->_lay(point, color);
}

void LyingBBs::_lay(Vector3 point, Color color)
{
    // It starts a little above the point, so that a pellet already touching the ground still finds
    // it.
    const RayHit ground = physics(*this).ray(point + UP * 0.1f, point - UP * MAX_DROP, WORLD);
    // Slopes steeper than 60 degrees hold no pellet.
    if (!ground || ground.normal.y < 0.5f)
        return;
    Random random;
    const float sink = tree().keep<SurfaceWeather>().snow > 0.5f ? 0.55f : 1;
    const Vector3 aside{static_cast<float>(random.real(-0.03, 0.03)), 0, static_cast<float>(random.real(-0.03, 0.03))};
    const Vector3 place = ground.point + ground.normal * (RADIUS * sink) + aside;
    set(_next, {Transform::at(place), color, {static_cast<float>(tree().seconds())}});
    // The slots form a ring: once MAX_BBS are in use, the next pellet replaces the oldest.
    _next = (_next + 1) % MAX_BBS;
}
