#pragma once

#include "base/shared.h"
#include "math/vector3.h"

#include <optional>
#include <vector>

class WaySearch;
class PhysicsBody;

// The way that somebody follows: he asks for it, walks straight on until it is found, then goes from turn to turn.
class PathWalk {
public:
    // `pause`: seconds from one answer to the next question. `hunts`: its goals are people to be struck.
    PathWalk(const PhysicsBody& walker, double pause, bool hunts = false)
        : _walker(walker)
        , _pause(pause)
        , _hunts(hunts)
    {
    }

    void update(double seconds);
    void ask(Vector3 goal); // ignored while an answer is awaited, and for a while after it
    void hurry() { _wait = 0; }
    void drop();

    std::optional<Vector3> next(float reach); // the next turn that isn't that near
    bool is_over() const { return _next >= _points.size(); }
    std::optional<Vector3> goal() const { return _goal; } // that it was asked for
    double age() const { return _age; }

private:
    bool _has_reached(float reach) const;

    const PhysicsBody& _walker;
    const double _pause;
    const bool _hunts;
    Shared<WaySearch> _search;
    std::vector<Vector3> _points;
    std::size_t _next = 0;
    std::optional<Vector3> _goal;
    double _wait = 0, _age = 0;
};
