#pragma once

#include "math/vector3.h"
#include "scene/handle.h"

#include <optional>

class GhostSight;
class PlayerCharacter;
struct GhostSelf;

// What a bot is up to, and where that takes it: reviving a mate, fighting, searching, hunting, or patrolling.
class GhostPlans {
public:
    GhostPlans(GhostSelf& self, GhostSight& sight) : _self(self), _sight(sight) {}

    enum Intent { SCOUT, HUNT, SEARCH, FIGHT, REVIVE };
    struct Goal {
        Vector3 place;
        float stop; // near enough
        Intent intent;
    };

    void think(); // after the sight
    void new_life();
    void give_up(); // chooses anew at the next thought

    Intent intent() const { return _intent; }
    const std::optional<Goal>& goal() const { return _goal; }
    bool is_fighting() const;
    PlayerCharacter* mate() const { return _mate.get(); } // who lies there and waits for help

private:
    void _pick_goal();
    void _set_goal(Vector3 place, float stop);
    void _set_goal_sticky(Vector3 place, float stop, float radius); // small changes aren't worth a new way
    void _update_mission();
    std::optional<Vector3> _team_focus(int team) const;
    Vector3 _next_patrol_point();
    std::optional<Vector3> _ground(Vector3 place) const;
    Vector3 _random_place();
    std::optional<Vector3> _hunt_point();
    std::optional<Vector3> _prey() const;
    PlayerCharacter* _find_down_mate() const;
    void _check_progress();
    bool _is_blocked(Vector3 place) const;
    float _way_to(Vector3 place) const;

    GhostSelf& _self;
    GhostSight& _sight;
    Intent _intent = SCOUT;
    std::optional<Goal> _goal;
    Handle<PlayerCharacter> _mate;
    double _patrol_left = 0;

    int _mission_team = -1;
    std::optional<Vector3> _mission_place;
    double _mission_left = 0;

    Vector3 _hunt_noise; // it doesn't know where exactly they are
    double _hunt_noise_left = 0, _last_hunt = -100;

    struct Progress {
        Vector3 goal;
        float best;
        double since;
    };
    std::optional<Progress> _progress;
    Vector3 _blocked_place; // it couldn't get there
    double _blocked_until = 0;
};
