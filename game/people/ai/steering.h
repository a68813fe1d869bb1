#pragma once

#include "math/vector3.h"

class CapsuleBody;
class Random;

// Gets a walker past what stands right before it: short rays ahead, a side to try first, a turn off walls that it rubs
// against, and swerving where it gets nowhere.
class Steering {
public:
    struct Habits {
        float size = 1;     // of the body: how high and how far the rays look
        double side = 4;    // seconds for which a chosen side holds
        double evade = 0.6; // past an obstacle
        double off_wall = 0.7;
        int calm_tries = 1;              // that fail before it jumps
        float jump = 5.4f;               // metres a second
        bool runs_at_low_things = false; // and hops when it touches them; else it leaps in time
    };
    Steering(CapsuleBody& body, Random& random, const Habits& habits);

    Vector3 steered(Vector3 direction, double seconds, float ahead); // flat, of length 1
    bool is_avoiding() const { return _avoid_left > 0; }
    // `follows_path`: it may take a while longer where it seems stuck.
    void after_move(double seconds, bool wants_to_get_on, bool follows_path = false);

    // What happened since the last question, the worst.
    enum Trouble { NONE, BLOCKED, RUBBED, STUCK };
    Trouble trouble();
    int stuck_count() const { return _stuck_count; }
    void forget(); // it was put somewhere else

    bool can_hop(Vector3 direction) const;
    bool is_free(Vector3 direction, float length) const;    // at chest height
    static Vector3 turned(Vector3 direction, double angle); // positive: to the left

private:
    double _closeness(float height, Vector3 direction, double length) const; // 0 free, 1 touching
    void _avoid(Vector3 direction, double seconds);
    Vector3 _past_obstacle(Vector3 direction, float ahead);
    void _leave_wall(double seconds);

    CapsuleBody& _body;
    Random& _random;
    const Habits _habits;
    Trouble _trouble = NONE;
    double _probe_left = 0, _turn = 0;
    double _avoid_left = 0;
    Vector3 _avoid_direction;
    int _side = 1; // left
    double _side_left = 0;
    double _wall_time = 0;
    double _stuck_left = 1.5;
    int _stuck_count = 0;
    Vector3 _stuck_place;
};
