#include "game/looks/figures/ground_below.h"

#include "game/core/layers.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"

#include <cmath>

static Vector3 feel(const Node3D& figure, const Transform& here)
{
    constexpr float ASIDE = 0.3f, STEEPEST = 1.1f, DEPTH = 0.7f;
    Vector3 slope;
    for (const Vector3 axis : {Vector3{1, 0, 0}, Vector3{0, 0, 1}}) {
        float heights[2];
        for (int end : {0, 1}) {
            const Vector3 at = here.place() + normalized(here.turned(axis)) * (end ? ASIDE : -ASIDE);
            const RayHit hit = physics(figure).ray(at + UP * DEPTH, at - UP * DEPTH, WORLD | WALK_ONLY);
            heights[end] = hit ? hit.point.y : 1000 * float(end + 1);
        }
        const float rise = (heights[1] - heights[0]) / (2 * ASIDE);
        if (std::fabs(rise) < STEEPEST) // else an edge, or something stands there
            slope += axis * rise;
    }
    return slope;
}

Vector3 GroundBelow::slope(const Node3D& figure, float seen_to, double seconds)
{
    constexpr double LOOK_EVERY = 0.1;
    if ((_until_look -= seconds) <= 0) {
        _until_look = LOOK_EVERY;
        const Camera* camera = current_camera(figure.tree());
        const Transform here = figure.world();
        const bool is_near = camera && camera->world_position().distance(here.place()) < seen_to;
        _felt = is_near ? feel(figure, here) : Vector3{};
    }
    return _slope = mix(_slope, _felt, float(approach(10, seconds)));
}
