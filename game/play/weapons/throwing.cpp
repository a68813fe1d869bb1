#include "game/play/weapons/throwing.h"

#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/player/player_requests.h"
#include "game/play/player/player_supplies.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

void Throwing::update(const HandWish& wish, double)
{
    PlayerHands& weapon = _player.hands;
    const ItemKind kind = weapon.active_item();
    const PlayerStateRecord& state = _player.state;
    if (kind == ItemKind::GLOWSTICK && wish.starts_aiming && state.glow_left <= 0)
        _take_out_light();
    if (!wish.starts_shooting)
        return;
    const int slot = _player.motion.active_slot;
    if (_player.supplies.left(slot) <= 0) {
        play(_player, "no_grenades");
        return;
    }
    play(_player, "grenade_throw");
    if (_player.look && kind != ItemKind::GLOWSTICK)
        _player.look->throw_item();
    const Vector3 from = weapon.muzzle_position(), way = _player.view();
    PlayerRequests& requests = _player.requests;
    if (kind == ItemKind::GLOWSTICK)
        requests.to_server(&PlayerRequests::request_glowstick, true, from, way);
    else
        requests.to_server(&PlayerRequests::request_throw, slot, from, way);
}

void Throwing::_take_out_light()
{
    PlayerRequests& requests = _player.requests;
    if (GlowStick::within_reach(_player))
        requests.to_server(&PlayerRequests::request_pickup_glowstick);
    else if (_player.state.glow_cooldown > 0)
        play(_player, "no_grenades");
    else {
        play(_player, "collect");
        requests.to_server(&PlayerRequests::request_glowstick, false, _player.hands.muzzle_position(), _player.view());
    }
}
