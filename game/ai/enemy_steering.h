#pragma once

#include "math/vector3.h"

class Random;
class StreetEnemy;

// Finds a way past what stands before an enemy: short rays ahead, a side to try first, swerving when it gets nowhere.
class EnemySteering {
public:
    EnemySteering(StreetEnemy& enemy, Random& random) : _enemy(enemy), _random(random) {}

    Vector3 steered(Vector3 direction, double seconds); // flat, of length 1
    bool is_avoiding() const { return _avoid_left > 0; }
    Vector3 separation(double seconds, bool is_seldom); // away from other enemies, at most of length 1
    void after_move(double seconds, bool wants_to_get_on);
    bool can_hop(Vector3 direction) const;

private:
    double _closeness(Vector3 from, Vector3 direction, double length) const; // 0 free, 1 touching
    void _avoid(Vector3 direction, double seconds);
    Vector3 _past_obstacle(Vector3 high, Vector3 direction, double length);

    StreetEnemy& _enemy;
    Random& _random;
    double _probe_left = 0, _turn = 0;
    double _avoid_left = 0;
    Vector3 _avoid_direction;
    int _side = 1; // left
    double _side_left = 0;
    double _wall_time = 0;
    double _stuck_left = 1.5;
    int _stuck_count = 0;
    Vector3 _stuck_place;
    double _separation_left = 0;
    Vector3 _separation;
};
