#pragma once

#include "game/play/player/player_part.h"
#include "math/vector2.h"
#include "physics/capsule_body.h"

// Turns the view by stick, finger and the phone's own motion, and helps a finger to stay on whom it aims at.
class PlayerAim : public PlayerPart {
public:
    explicit PlayerAim(PlayerCharacter& player);

    void touch_look(Vector2 way); // of a finger, in pixels

private:
    void frame(double seconds) override;
    void _turn(double yaw, double pitch);
    void _help_finger(double seconds);
    void _find_target(double cone);
    void _follow_phone(double seconds);

    Handle<CapsuleBody> _target;
    double _search_left = 0, _touch_left = 0;
    double _slowness = 1; // of the view while it passes a target
};
