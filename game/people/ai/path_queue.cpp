#include "game/people/ai/path_queue.h"

#include <algorithm>

int PathQueue::budget(int length) { return std::min(10 + 4 * (length - 1), 24); }

Shared<WaySearch> PathQueue::search(const PhysicsBody& walker, Vector3 from, Vector3 to, bool hunts)
{
    _waiting.push_back({&walker, share<WaySearch>(walker, from, to, cell, hunts)});
    return _waiting.back().path;
}

void PathQueue::step(double)
{
    std::erase_if(_waiting, [](const Request& request) { return !request.walker || request.path.holders() == 1; });
    if (!_waiting.empty() && _waiting.front().path->step(budget(length())))
        _waiting.erase(_waiting.begin());
}
