#include "game/play/weapons/held_beams.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/core/shock_gun.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/slower_beam.h"
#include "game/play/combat/shot_server.h"
#include "game/play/player/player_beams.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

void HeldBeams::update(const HandWish& wish, double seconds)
{
    if (!ShockGun::allowed_here(_player)) {
        if (wish.starts_shooting) {
            show_notice(_player.tree(), "Diese Waffe funktioniert in dieser Welt nicht.", 3);
            play(_player, "empty_click");
        }
        return;
    }
    const BeamGun gun = BeamGun::held_by(_player);
    if (wish.shoots && _charge.drain(seconds, gun)) {
        _shine(_player.hands.active_item() == ItemKind::PUSHER, gun, seconds);
        if (_charge.is_locked)
            play(_player, "empty_click");
        return;
    }
    if (wish.starts_shooting)
        play(_player, "empty_click");
    _charge.refill(seconds, gun);
    _until_told = 0;
}

void HeldBeams::_shine(bool pushes, const BeamGun& gun, double seconds)
{
    const Vector3 eye = _player.eye(), view = _player.view(), muzzle = _player.hands.muzzle_position();
    const float reach = static_cast<float>(gun.reach);
    const RayHit wall = physics(_player).ray(eye, eye + view * reach, WORLD | ENEMIES, _player.ignored());
    const PlayerOnRay victim = player_on_ray(_player, eye, view, wall.share * reach, &_player);
    if (_beam && _beam->pushes != pushes)
        _beam->remove();
    if (!_beam && _player.has_display())
        _beam = world_of(_player).add<SlowerBeam>(pushes, true);
    if (_beam)
        _beam->update_beam(muzzle, victim ? victim.point : eye + view * (wall.share * reach));
    if (_player.look)
        _player.look->fire_shot();
    _until_told -= seconds;
    if (_until_told > 0)
        return;
    _until_told += SEND_INTERVAL;
    _player.beams.to_server(&PlayerBeams::request_slower_beam, eye, view, muzzle);
}
