#include "render/lens.h"

#include "math/scalar.h"
#include "render/camera.h"

#include <algorithm>
#include <cmath>

Lens::Lens(const Camera& camera, float aspect, float farthest_of_all, float aside)
    : nearest(std::max(camera.nearest, 0.001f))
    , farthest(camera.farthest)
{
    const Transform world = camera.world();
    place = Transform::from_axes(
        normalized(world.axis(0)), normalized(world.axis(1)), normalized(world.axis(2)), world.place());
    if (aside != 0) {
        const Vector3 here = place.place();
        place.set_place({});
        place = Transform::of(here, {0, aside, 0}) * place;
    }
    if (farthest_of_all > 0)
        farthest = std::min(farthest, farthest_of_all);
    farthest = std::max(farthest, nearest * 2);
    float half = std::tan(static_cast<float>(radians(camera.field_of_view)) / 2), x = 0, y = 0;
    if (camera.off_axis.height > 0) {
        half = camera.off_axis.height / 2 / nearest;
        x = static_cast<float>(camera.off_axis.offset.x) / nearest;
        y = static_cast<float>(camera.off_axis.offset.y) / nearest;
    }
    left = x - half * aspect;
    right = x + half * aspect;
    bottom = y - half;
    top = y + half;
}

Matrix4 Lens::clip_from_world() const
{
    return Matrix4::perspective(left, right, bottom, top, nearest, farthest) * Matrix4::from(place.inverse());
}

Matrix4 Lens::clip_from_eye() const
{
    Transform turned = place;
    turned.set_place({});
    return Matrix4::perspective(left, right, bottom, top, nearest, farthest) * Matrix4::from(turned.inverse());
}

ShadowMap shadow_map(
    const Lens& lens, Vector3 to_sun, float from, float to, float farthest, int number, int count, int size)
{
    // A ball round that part of the view: its size doesn't change when the camera turns.
    const float half_diagonal = std::hypot((lens.right - lens.left) / 2, (lens.top - lens.bottom) / 2);
    float radius = std::min(to, std::hypot((to - from) / 2, to * half_diagonal)), ahead = (from + to) / 2;
    radius *= 1.08f;  // room to turn and move in before it must be drawn anew
    if (count == 1) { // one map shows less to the sides, but all of it near the camera
        radius = to * 0.62f;
        ahead = to * 0.55f;
    }
    const Vector3 up = std::fabs(to_sun.y) > 0.99f ? Vector3{1, 0, 0} : UP;
    const Transform sun_from_world = Transform::looking({}, -to_sun, up).inverse();
    const Vector3 middle = lens.place.place() + lens.place.forward() * ahead;
    Vector3 centre = sun_from_world * middle;
    const float pixel = 2 * radius / static_cast<float>(size);
    centre.x = std::floor(centre.x / pixel) * pixel;
    centre.y = std::floor(centre.y / pixel) * pixel;

    constexpr float TALLEST = 150; // what stands between the sun and the view
    const float near = -centre.z - farthest * 1.08f - TALLEST, far = -centre.z + farthest * 1.08f;
    const float share = 1.f / static_cast<float>(count), wide = 0.5f / radius, deep = 1 / (far - near);
    ShadowMap out{middle, radius, {}, {}, deep};
    out.clip_from_world
        = Matrix4::parallel(centre.x - radius, centre.x + radius, centre.y - radius, centre.y + radius, near, far)
        * Matrix4::from(sun_from_world);
    const Vector3 shift{
        (static_cast<float>(number) + 0.5f - centre.x * wide) * share, 0.5f - centre.y * wide, -near * deep};
    out.texture_from_world
        = Transform::from_axes({wide * share, 0, 0}, {0, wide, 0}, {0, 0, -deep}, shift) * sun_from_world;
    return out;
}
