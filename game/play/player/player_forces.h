#pragma once

#include "game/play/player/player_part.h"
#include "math/vector3.h"
#include "net/wire_types.h"

class CapsuleBody;

// What the server does to a motion that the owner simulates: moves, pushes and slows it. Bots obey at once.
class PlayerForces : public PlayerPart {
public:
    explicit PlayerForces(PlayerCharacter& player);

    // Server
    void server_move_to(Vector3 place);          // with full magazines and breath
    void server_correct_position(Vector3 place); // back to where it was
    void server_push(Vector3 direction, double seconds);
    void server_slow(double seconds = 2);
    double pushed_until() const { return _pushed_until; } // by the tree's clock; the guard tolerates it
    double served_slow_scale() const;                     // of speed, when his machine must have heard of it

    // Where the motion is simulated
    void look_ahead();                 // to the map's anchor "ausblick", if it has one: for those who arrive
    double slow_scale() const;         // of speed and of weapon times
    Vector3 push_step(double seconds); // velocity to add in this step
    static float push_hover_velocity(const CapsuleBody& body); // keeps it a little above the ground

    static constexpr float PUSH_SPEED = 18;

private:
    void _teleport(Place place);
    void _correct_position(Place place);
    void _push_msg(Vector3 direction, float seconds);
    void _slow_msg(float seconds);
    void _put(Vector3 place);

    Vector3 _push_dir;
    double _push_left = 0;
    double _slow_until = 0;
    double _pushed_until = 0;
    double _served_slow_from = 0, _served_slow_until = 0;
};
