#pragma once

#include "game/play/player/player_part.h"

// Standing or crouching: how high the body and its eyes are, and whether there is room to get up.
class Stance : public PlayerPart {
public:
    explicit Stance(PlayerCharacter& player);

    static constexpr float STAND_HEIGHT = 1.8f, CROUCH_HEIGHT = 1.15f;
    static constexpr float STAND_EYE = 1.65f, CROUCH_EYE = 1.0f;

    bool is_crouching() const { return _is_crouching; }
    float eye_height() const { return _is_crouching ? CROUCH_EYE : STAND_EYE; }
    // 0 standing to 1 crouched: follows the stance within an eighth of a second, for the figure and for being hit.
    float blend() const { return _blend; }

    void set(bool crouches);
    void want(bool crouches); // gets up only where there is room
    bool is_ceiling_low() const;
    void update(double seconds);

private:
    void _report_ceiling();

    double _kept_down = 0; // seconds
    bool _is_crouching = false;
    float _blend = 0;
};
