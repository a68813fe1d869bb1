#pragma once

#include "base/shared.h"
#include "game/people/bots/way_search.h"
#include "physics/physics_body.h"

// All searches for ways on a server, one after the other, a little in each step.
class PathQueue : public Node {
public:
    PathQueue() : Node("Paths") {}

    // Looked for as long as somebody keeps it and the walker stands.
    Shared<WaySearch> search(const PhysicsBody& walker, Vector3 from, Vector3 to, bool hunts);
    float cell = WaySearch::TOWN_CELL; // a map may want others
    int length() const { return static_cast<int>(_waiting.size()); }

    static int budget(int length); // of one step

private:
    void step(double seconds) override;

    struct Request {
        Handle<const PhysicsBody> walker;
        Shared<WaySearch> path;
    };
    std::vector<Request> _waiting; // the oldest first
};
