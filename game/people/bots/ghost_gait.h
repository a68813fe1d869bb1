#pragma once

#include "game/people/bots/ghost_habits.h"
#include "game/people/bots/ghost_legs.h"

class GhostPlans;
class GhostSight;

// How a bot carries itself: its pace, looks round now and then, and dances in a fight.
class GhostGait {
public:
    GhostGait(GhostSelf& self, const GhostPlans& plans, const GhostSight& sight);

    GhostLegs::Order order(double seconds, double speed_now); // for its legs

private:
    double _pace(double distance, double seconds);
    bool _looks_round(double seconds, double speed_now);
    void _choose_stance(double seconds, bool is_moving);

    GhostSelf& _self;
    const GhostPlans& _plans;
    const GhostSight& _sight;
    Spurts _spurts;
    Sidestep _sidestep;
    Glances _glances;
    double _crouch_left = 0;
    double _look_wait, _look_left = 0;
};
