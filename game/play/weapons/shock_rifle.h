#pragma once

#include "base/random.h"
#include "game/play/weapons/hand_item.h"
#include "scene/handle.h"

class Node3D;
class PlayerCharacter;

// A shock gun in its owner's hand. Held, the trigger fires beam after beam; the second one charges a ball meanwhile.
class ShockRifle : public HandItem {
public:
    explicit ShockRifle(PlayerCharacter& player) : _player(player) {}

    void update(const HandWish& wish, double seconds) override;
    void put_away() override; // what was charged is lost
    double charge() const;    // 0 to 1

private:
    void _charge_up(double seconds);
    void _fired(const char* sound);
    void _fire_beam();
    void _launch_ball();

    PlayerCharacter& _player;
    Random _random;
    double _until_beam = 0, _charged = 0; // seconds
    Handle<Node3D> _ball;                 // grows at the muzzle
};
