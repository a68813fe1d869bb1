#pragma once

#include "game/core/layers.h"
#include "math/vector3.h"

#include <optional>

class CapsuleBody;
class Random;

// What gets a walker past things that stand right before it: short rays, a side to try first, a turn off walls that it
// rubs against, and swerving where it gets nowhere.
class Steering {
public:
    struct Habits {
        float size = 1;     // of the body: how high and how far the rays look
        float chest = 1;    // metres above the ground; what is lower can be hopped over
        int sees = WORLD;   // layers
        double side = 4;    // seconds for which a chosen side holds
        double evade = 0.6; // past an obstacle
        double off_wall = 0.7;
        double least_turn = 0.01;        // radians, off walls beside it
        float minds_walls_from = 0.5f;   // metres a second
        double swerve = 1, longer = 0.5; // where it is stuck, and more with each try
        int calm_tries = 1;              // that fail before it jumps
        float jump = 5.4f;               // metres a second
    };
    Steering(CapsuleBody& body, Random& random, const Habits& habits);

    // Directions are flat, of length 1.
    std::optional<Vector3> evasion(double seconds); // the way that it has taken past something, while that lasts
    bool is_evading() const { return _evade_left > 0; }
    Vector3 past_obstacle(Vector3 direction, float ahead);
    double turn_off_walls(Vector3 direction) const; // an angle, from what stands beside its way

    // `motion`: where it wanted to go, in metres a second. `follows_path`: it may take a while longer where it seems
    // stuck.
    enum Trouble { NONE, RUBBED, STUCK };
    Trouble after_move(double seconds, Vector3 motion, bool wants_to_get_on, bool follows_path = false);
    int stuck_count = 0; // tries in a row
    void forget();       // it was put somewhere else

    bool is_free(Vector3 direction, float length) const { return is_free(direction, length, _habits.chest); }
    bool is_free(Vector3 direction, float length, float height) const { return !_closeness(height, direction, length); }
    static Vector3 turned(Vector3 direction, double angle); // positive: to the left

private:
    double _closeness(float height, Vector3 direction, double length) const; // 0 free, 1 touching
    void _evade(Vector3 direction, double seconds);
    bool _leaves_wall(double seconds, Vector3 motion);

    CapsuleBody& _body;
    Random& _random;
    const Habits _habits;
    double _evade_left = 0;
    Vector3 _evasion;
    int _side = 1; // left
    double _side_left = 0;
    double _wall_time = 0;
    double _stuck_left = 1.5;
    Vector3 _stuck_place;
};
