#pragma once

#include "game/play/player/player_part.h"
#include "game/play/weapons/beam_numbers.h"
#include "math/vector3.h"

// What a player asks of the server with a shock gun, a slower or a pusher. What it refuses it drops without an answer.
class PlayerBeams : public PlayerPart {
public:
    explicit PlayerBeams(PlayerCharacter& player);

    void request_shock_beam(Vector3 origin, Vector3 direction, Vector3 muzzle);
    void request_shock_ball(Vector3 start, Vector3 direction, int ball);
    void request_slower_beam(Vector3 origin, Vector3 direction, Vector3 muzzle);

    void update(double seconds); // server, each step

private:
    bool _may_fire(Vector3 direction, Vector3 from, Vector3 muzzle) const;
    bool _has_shock_gun() const;
    void _has_fired();

    double _last_beam = -100, _last_ball = -100, _last_slower = -100;
    BeamCharge _charge;
};
