#pragma once

#include "base/random.h"
#include "game/play/weapons/hand_item.h"

class PlayerCharacter;

class Sling : public HandItem {
public:
    explicit Sling(PlayerCharacter& player) : _player(player) {}
    void update(const HandWish& wish, double seconds) override;

private:
    PlayerCharacter& _player;
    Random _random;
};
