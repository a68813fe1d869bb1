#include "game/looks/figures/ground_below.h"

#include "game/core/layers.h"
#include "math/scalar.h"
#include "models/skeleton.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/offscreen_view.h"

#include <cmath>

static constexpr float DEPTH = 0.7f;

static Vector3 feel_slope(const Skeleton& figure, const Transform& here)
{
    constexpr float ASIDE = 0.3f, STEEPEST = 1.1f;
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

// A foot rests on the highest of what lies below heel and toes.
static float feel_step(const Skeleton& figure, const Transform& here, std::initializer_list<const char*> bones)
{
    constexpr float HIGHEST = 0.4f;
    float step = -HIGHEST;
    for (const char* bone : bones) {
        const Vector3 foot = here * figure.pose[figure.pose.rig().find(bone)].place;
        const Vector3 at = foot.flat() + UP * here.place().y;
        const RayHit hit = physics(figure).ray(at + UP * HIGHEST, at - UP * HIGHEST, WORLD | WALK_ONLY);
        if (hit)
            step = std::max(step, hit.point.y - here.place().y);
    }
    return step > -HIGHEST ? step / here.turned(UP).length() : 0; // else it hangs over an edge
}

const GroundBelow::Lie& GroundBelow::feel(const Skeleton& figure, float seen_to, bool stands_still, double seconds)
{
    constexpr double LOOK_EVERY = 0.1;
    if ((_until_look -= seconds) <= 0) {
        _until_look = LOOK_EVERY;
        const Camera* camera = current_camera(figure.tree());
        const Transform here = figure.world();
        const bool is_on_ground = !figure.above<OffscreenView>(); // a portrait is taken wherever its owner stands
        const bool is_near = is_on_ground && camera && camera->world_position().distance(here.place()) < seen_to;
        _felt = {};
        if (is_near && stands_still)
            _felt.steps[0] = feel_step(figure, here, {"foot_l", "ball_l"}),
            _felt.steps[1] = feel_step(figure, here, {"foot_r", "ball_r"});
        else if (is_near)
            _felt.slope = feel_slope(figure, here);
    }
    const float share = float(approach(10, seconds));
    _lie.slope = mix(_lie.slope, _felt.slope, share);
    for (int i : {0, 1})
        _lie.steps[i] = mix(_lie.steps[i], _felt.steps[i], share);
    return _lie;
}
