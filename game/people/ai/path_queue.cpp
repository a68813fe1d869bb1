#include "game/people/ai/path_queue.h"

#include "game/core/game_world.h"

#include <algorithm>

int PathQueue::budget(int length) { return std::min(10 + 4 * (length - 1), 24); }

Shared<WaySearch> PathQueue::search(const PhysicsBody& walker, Vector3 from, Vector3 to)
{
    const bool is_indoors = is_enclosed_area(world_of(*this), from); // large cells lead out through windows
    _waiting.push_back({&walker, share<WaySearch>(walker, from, to, is_indoors ? WaySearch::DOOR_CELL : cell)});
    return _waiting.back().path;
}

void PathQueue::step(double)
{
    std::erase_if(_waiting, [](const Request& request) { return !request.walker || request.path.holders() == 1; });
    if (!_waiting.empty() && _waiting.front().path->step(budget(length())))
        _waiting.erase(_waiting.begin());
}
