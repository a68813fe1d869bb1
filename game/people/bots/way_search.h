#pragma once

#include "base/owned.h"
#include "math/vector3.h"

#include <vector>

class PhysicsBody;

// One search for a way on foot, in slices. It knows no map: rays tell it what the ground is like, cell by cell.
class WaySearch {
public:
    static constexpr float TOWN_CELL = 3, DOOR_CELL = 0.8f; // metres; between narrow walls it takes smaller ones
    // The walker must outlive it.
    WaySearch(const PhysicsBody& walker, Vector3 from, Vector3 to, float cell = TOWN_CELL, bool hunts = false);
    ~WaySearch();

    bool step(int budget); // true: it is done
    bool is_done() const { return !_search; }
    bool has_found() const { return _has_found; } // else the way leads to the nearest place there is

    // Once done: where to turn, without the start.
    const std::vector<Vector3>& points() const { return _points; }

private:
    struct Search;
    void _begin(const PhysicsBody& walker, Vector3 from, Vector3 to, float cell);
    void _expand();
    void _straighten();

    Owned<Search> _search;
    std::vector<Vector3> _points;
    const bool _hunts; // so it must see the goal in the end: a thin wall may be between
    bool _has_found = false;
};
