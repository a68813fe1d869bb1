#include "game/people/ai/path_walk.h"

#include "game/core/game_world.h"
#include "game/people/ai/path_queue.h"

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
    _search = paths->search(_walker, _walker.world_position(), goal);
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
    while (!is_over() && _points[_next].flat_distance(_walker.world_position()) < reach)
        ++_next;
    return is_over() ? std::nullopt : std::optional(_points[_next]);
}
