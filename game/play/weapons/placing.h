#pragma once

#include "game/play/weapons/hand_item.h"

class PlayerCharacter;
struct RayHit;

// Things that are set down before one's feet.
class Placing : public HandItem {
public:
    explicit Placing(PlayerCharacter& player) : _player(player) {}
    void update(const HandWish& wish, double seconds) override;

    void place_firework(); // whatever is in the hand

private:
    void _light_firework();
    RayHit _ground_ahead(float distance) const;

    PlayerCharacter& _player;
    double _next_firework = 0;
};
