#pragma once

#include "game/people/ai/path_walk.h"
#include "game/people/ai/steering.h"

class StreetEnemy;

// How an enemy gets to its target: straight on while it can, else by a path, and never through another enemy.
class EnemySteering {
public:
    EnemySteering(StreetEnemy& enemy, Random& random);

    // `straight`: flat, of length 1. `goal`: where its way leads; without one it follows no path.
    using Goal = std::optional<Vector3>;
    Vector3 steered(Vector3 straight, const Goal& goal, double seconds);
    bool has_own_way() const { return _steering.is_evading() || _follows_path; } // it looks where it walks
    void after_move(double seconds, bool wants_to_get_on, const Goal& goal);
    Vector3 separation(double seconds, bool is_seldom); // away from other enemies, at most of length 1
    bool can_hop(Vector3 direction) const;

private:
    Vector3 _path_direction(Vector3 goal, double seconds); // as far as the next turn
    bool _sees_clear_way(Vector3 goal) const;
    void _ask_path(const Goal& goal);

    StreetEnemy& _enemy;
    Random& _random;
    Steering _steering;
    PathWalk _path;
    bool _follows_path = false;
    double _probe_left = 0, _turn = 0; // until it looks ahead again, and off which walls it walks till then
    double _clear_way_left = 0;
    double _separation_left;
    Vector3 _separation;
};
