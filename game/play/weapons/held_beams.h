#pragma once

#include "game/play/weapons/beam_numbers.h"
#include "game/play/weapons/hand_item.h"
#include "scene/handle.h"

class PlayerCharacter;
class SlowerBeam;

// Slower and pusher in the owner's hand: a beam as long as the trigger is held. Both live on one charge.
class HeldBeams : public HandItem {
public:
    explicit HeldBeams(PlayerCharacter& player) : _player(player) {}

    void update(const HandWish& wish, double seconds) override;
    const BeamCharge& charge() const { return _charge; }

    static constexpr double SEND_INTERVAL = 0.1;

private:
    void _shine(bool pushes, const BeamGun& gun, double seconds);

    PlayerCharacter& _player;
    BeamCharge _charge;
    double _until_told = 0; // the server
    Handle<SlowerBeam> _beam;
};
