#pragma once

#include "game/play/weapons/hand_item.h"
#include "scene/handle.h"

class AntiDroneSight;
class PlayerCharacter;

// Aimed long enough at a camera drone, it sends an interceptor after it.
class DroneLauncher : public HandItem {
public:
    explicit DroneLauncher(PlayerCharacter& player) : _player(player) {}

    bool has_level() const;
    bool is_ready() const;
    void say_why_not() const;
    void update(const HandWish& wish, double seconds) override;
    void put_away() override { _aim(false); }

private:
    void _aim(bool on);

    PlayerCharacter& _player;
    Handle<AntiDroneSight> _sight;
    bool _is_aimed = false; // as the server was told
};
