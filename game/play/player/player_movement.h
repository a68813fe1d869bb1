#pragma once

#include "game/play/player/player_part.h"
#include "game/play/player/stamina.h"
#include "math/vector2.h"
#include "math/vector3.h"

// How a player walks, runs, jumps and climbs steps. Its owner's machine runs it and tells the others where it got.
class PlayerMovement : public PlayerPart {
public:
    explicit PlayerMovement(PlayerCharacter& player);

    static constexpr double WALK_SPEED = 4, SPRINT_SPEED = 10.5, CROUCH_SPEED = 2;
    static constexpr float JUMP_VELOCITY = 4.6f;

    // What is wanted in this step, whoever wants it: keys, a stick, a finger, a test.
    struct Wish {
        Vector2 way; // x to the right, y backwards; at most 1 long
        bool sprints = false;
        bool jumps = false;
        bool crouches = false;
        double pace = 1; // of a stick that isn't pushed all the way
    };
    void update(const Wish& wish, double seconds);
    void drive(Vector3 velocity, double seconds); // as wanted, for bots: they have their own pace
    void fall(double seconds);                    // without a will of its own: down, or away behind a drone

    static double step_length(double speed) { return 1.6 + 0.12 * speed; } // metres from one footstep to the next

    Stamina stamina;
    bool has_inertia = true; // a setting
    double admin_speed = 1;  // what a game master allows itself
    bool has_endless_stamina = false;

    bool is_sprinting() const { return _is_sprinting; }
    double speed() const { return _speed; }              // aimed at in the last step
    float lift() const { return _lift; }                 // by which a stair took the body up in the last step
    double landing_speed() const { return _fall_speed; } // downwards, before the last step

private:
    double _climb_step(Vector3 direction, double speed);
    void _change_velocity(Vector3 aim, bool moves, double seconds);
    void _fall(double seconds);
    void _move(double seconds);

    bool _is_sprinting = false;
    double _speed = 0;
    double _fall_speed = 0;
    float _lift = 0;
};
