#include "game/people/ai/path_walk.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/ai/path_queue.h"
#include "physics/physics_world.h"

#include <algorithm>

void PathWalk::update(double seconds)
{
    _wait = std::max(_wait - seconds, 0.0);
    _age += seconds;
    if (!_search || !_search->is_done())
        return;
    _points = _search->points();
    _search = {};
    _next = 0;
    _age = 0;
    _wait = _pause;
}

void PathWalk::ask(Vector3 goal)
{
    PathQueue* paths = world_of(_walker).part<PathQueue>();
    if (_search || _wait > 0 || !paths)
        return;
    const Vector3 here = _walker.world_position(); // from the height of a leap it would see ways out through windows
    const RayHit ground = physics(_walker).ray(here + UP * 0.3f, here - UP * 2, WORLD, _walker.ignored());
    _search = paths->search(_walker, ground ? ground.point : here, goal, _hunts);
    _goal = goal;
}

void PathWalk::drop()
{
    _search = {};
    _points.clear();
    _next = 0;
    _goal.reset();
}

std::optional<Vector3> PathWalk::next(float reach)
{
    while (!is_over() && _has_reached(reach))
        ++_next;
    return is_over() ? std::nullopt : std::optional(_points[_next]);
}

// Whoever turns early may cut a corner, but not into the wall that ends there.
bool PathWalk::_has_reached(float reach) const
{
    const Vector3 here = _walker.world_position();
    const float distance = _points[_next].flat_distance(here);
    if (distance >= reach || distance < reach / 4 || _next + 1 == _points.size())
        return distance < reach;
    const Vector3 knee = UP * 0.45f;
    return !physics(_walker).ray(here + knee, _points[_next + 1] + knee, WORLD, _walker.ignored());
}
