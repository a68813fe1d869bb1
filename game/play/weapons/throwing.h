#pragma once

#include "game/play/weapons/hand_item.h"

class PlayerCharacter;

// Things that leave the hand: the server is asked to let them fly.
class Throwing : public HandItem {
public:
    explicit Throwing(PlayerCharacter& player) : _player(player) {}
    void update(const HandWish& wish, double seconds) override;

private:
    void _take_out_light();

    PlayerCharacter& _player;
};
