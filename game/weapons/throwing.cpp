#include "game/weapons/throwing.h"

#include "game/core/sound.h"
#include "game/player/player_character.h"
#include "game/player/player_requests.h"
#include "game/weapons/weapon.h"
#include "net/remote_calls.h"

void Throwing::update(const HandWish& wish, double)
{
    if (!wish.starts_shooting)
        return;
    if (_player.state.grenades <= 0) {
        play(_player, "no_grenades");
        return;
    }
    play(_player, "grenade_throw");
    _player.requests.to_server(&PlayerRequests::request_grenade, _player.weapon.muzzle_position(), _player.view());
}
