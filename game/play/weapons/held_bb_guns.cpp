#include "game/play/weapons/held_bb_guns.h"

#include "base/text.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/play/combat/shot_server.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_look.h"
#include "game/play/player/player_requests.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

#include <algorithm>

namespace {

struct GunSounds {
    const char *shot, *empty, *reload, *ready;
};
constexpr GunSounds RIFLE_SOUNDS{"shoot", "empty_click", "reload", "reload_done"};
constexpr GunSounds PISTOL_SOUNDS{"pistol_shot", "pistol_empty", "pistol_reload", "pistol_reload_done"};

const GunSounds& sounds_of(const BbGun& gun) { return gun.is_automatic ? RIFLE_SOUNDS : PISTOL_SOUNDS; }

} // namespace

HeldBbGuns::HeldBbGuns(PlayerCharacter& player) : _player(player) {}

void HeldBbGuns::update(const HandWish& wish, double seconds)
{
    const bool is_pistol = _player.hands.active_item() == ItemKind::PISTOL;
    const BbGun& gun = is_pistol ? PISTOL : RIFLE;
    Magazine& magazine = is_pistol ? _pistol : _rifle;

    // While the trigger stays held, what is left of a step counts for the next shot: so steps don't slow the pace.
    if (is_pistol || !magazine.is_reloading())
        until_shot = std::max(until_shot - seconds, wish.shoots && !wish.starts_shooting ? -seconds : 0);
    if (magazine.is_reloading()) {
        if (wish.starts_shooting)
            play(_player, sounds_of(gun).empty);
        magazine.reload_left -= seconds;
        if (magazine.reload_left <= 0) {
            magazine.rounds = magazine.size;
            play(_player, sounds_of(gun).ready);
        }
        return;
    }
    if (wish.reloads && magazine.rounds < magazine.size) {
        _start_reload(gun, magazine);
        return;
    }
    if (until_shot <= 0 && (gun.is_automatic ? wish.shoots : wish.starts_shooting))
        _fire(gun, magazine);
}

void HeldBbGuns::_fire(const BbGun& gun, Magazine& magazine)
{
    if (magazine.rounds <= 0) {
        play(_player, sounds_of(gun).empty);
        _start_reload(gun, magazine);
        return;
    }
    --magazine.rounds;
    until_shot += gun.interval / _player.items().factor(BonusStat::FIRE_RATE);
    play(_player, SFX::of(_player).pick_variant(sounds_of(gun).shot));

    const Vector3 eye = _player.eye(), view = _player.view();
    const float reach = static_cast<float>(gun.reach);
    const RayHit wall
        = physics(_player).ray(eye, eye + view * reach, WORLD | ENEMIES | CATS | DRONES | MINES, _player.ignored());
    const PlayerOnRay victim = player_on_ray(_player, eye, view, wall.share * reach, &_player);
    const bool is_pistol = !gun.is_automatic;
    _player.requests.to_server(
        &PlayerRequests::request_fire, eye, view * reach, victim ? victim.player->peer_id : 0, is_pistol);
    const Vector3 end = victim ? victim.point : eye + view * (wall.share * reach);
    _player.hands.show_shot(_player.hands.muzzle_position(), end, victim || wall, is_pistol);
    if (_player.look)
        _player.look->fire_shot();
    if (gun.is_automatic && magazine.rounds == 0)
        _start_reload(gun, magazine);
}

void HeldBbGuns::_start_reload(const BbGun& gun, Magazine& magazine)
{
    magazine.reload_left = gun.reload_time / _player.items().factor(BonusStat::RELOADING);
    play(_player, sounds_of(gun).reload);
    _player.requests.to_server(&PlayerRequests::request_reload, !gun.is_automatic);
}

// The server's count must hear of it, else it refuses what is fired from the rest.
void HeldBbGuns::put_away()
{
    if (!_rifle.is_reloading())
        return;
    _rifle.reload_left = 0;
    _player.requests.to_server(&PlayerRequests::request_stop_reload);
}

std::string HeldBbGuns::slot_info(ItemKind kind) const
{
    const Magazine& magazine = kind == ItemKind::PISTOL ? _pistol : _rifle;
    return format("%d/%d", magazine.rounds, magazine.size);
}

void HeldBbGuns::refill()
{
    _rifle.size = _player.state.magazine_size;
    for (Magazine* magazine : {&_rifle, &_pistol})
        *magazine = {magazine->size, magazine->size};
}

void HeldBbGuns::change_magazine()
{
    const int size = _player.state.magazine_size;
    if (size > _rifle.size || size < _rifle.rounds)
        refill();
    _rifle.size = size;
}

void HeldBbGuns::add_ammo(int amount) { _rifle.rounds = std::min(_rifle.rounds + amount, _rifle.size); }
