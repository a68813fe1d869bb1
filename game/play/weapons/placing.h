#pragma once

#include "game/play/weapons/hand_item.h"

class PlayerCharacter;

// Things that are set down before one's feet.
class Placing : public HandItem {
public:
    explicit Placing(PlayerCharacter& player) : _player(player) {}
    void update(const HandWish& wish, double seconds) override;

private:
    PlayerCharacter& _player;
};
