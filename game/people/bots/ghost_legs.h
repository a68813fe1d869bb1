#pragma once

#include "game/people/ai/path_walk.h"
#include "game/people/ai/steering.h"

struct GhostSelf;

// Takes a bot where it wants to go: by paths where the straight way is barred, in curves, and past what stands there.
class GhostLegs {
public:
    explicit GhostLegs(GhostSelf& self);

    struct Order {
        std::optional<Vector3> goal; // nothing: it stands still, or steps aside
        float stop = 1;              // metres before the goal
        Vector3 sidestep;            // a direction, while there is no way to go
        double speed = 0;
        bool faces_way = true; // else something else turns it
    };
    void find_way(const std::optional<Vector3>& goal, float stop); // a few times a second
    void walk(const Order& order, double seconds);
    void new_life(); // somewhere else

    double speed() const { return _speed; }
    bool is_lost(); // nothing helped: another goal, please

    static constexpr double RUN_SPEED = 6.5, SPRINT_SPEED = 7.875;

private:
    std::optional<Vector3> _way(const Order& order); // straight on, to its next turn or its goal
    Vector3 _steered(Vector3 straight, double seconds);
    bool _has_ground_beyond(Vector3 direction) const;
    bool _sees_way_to(Vector3 goal) const;

    GhostSelf& _self;
    Steering _steering;
    PathWalk _path;
    Vector3 _heading;
    double _speed = 0;
    double _whisker_left = 0, _turn = 0; // off walls beside it
    bool _is_lost = false;
};
