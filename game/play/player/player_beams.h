#pragma once

#include "game/play/player/allowance.h"
#include "game/play/player/player_part.h"
#include "game/play/weapons/beam_numbers.h"
#include "net/wire_types.h"

#include <optional>

// What a player asks of the server with a shock gun, a slower or a pusher. What it refuses it drops without an answer.
class PlayerBeams : public PlayerPart {
public:
    explicit PlayerBeams(PlayerCharacter& player);

    void request_shock_beam(Vector3 origin, Direction direction, Vector3 muzzle);
    void request_shock_ball(Vector3 start, Direction direction, int ball);
    void request_slower_beam(Vector3 origin, Direction direction, Vector3 muzzle);

private:
    // Where it begins, when it may be fired at all.
    std::optional<Vector3> _may_fire(Vector3 origin, Vector3 muzzle) const;
    bool _has_shock_gun() const;
    void _has_fired();

    Allowance _beams, _balls;
    double _last_slower = -100;
    BeamCharge _charge{.unlocks_at = 0.2}; // sooner than its owner's, since messages don't come evenly
};
