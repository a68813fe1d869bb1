#include "game/play/player/player_beams.h"

#include "game/core/game_world.h"
#include "game/core/shock_gun.h"
#include "game/play/combat/beam_server.h"
#include "game/play/combat/shock_server.h"
#include "game/play/items/item_type.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_powers.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <utility>

constexpr double LONGEST_TICK = 0.25; // of a slower's beam, told ten times a second

PlayerBeams::PlayerBeams(PlayerCharacter& player)
    : PlayerPart(player, "Beams")
    , _beams(ShockGun::BEAM_INTERVAL, 2) // a slow machine asks for two at once
    , _balls(ShockGun::BALL_CHARGE_TIME)
{
    static const RemoteCalls CALLS = {
        {"request_shock_ball", &PlayerBeams::request_shock_ball, OWNER},
        {"request_shock_beam", &PlayerBeams::request_shock_beam, OWNER},
        {"request_slower_beam", &PlayerBeams::request_slower_beam, OWNER, {.delivery = UNRELIABLE}},
    };
    answers(CALLS, [&player](int) { return player.is_alive() && player.server_trusts_position(); });
}

std::optional<Vector3> PlayerBeams::_may_fire(Vector3 origin, Vector3 muzzle) const
{
    return ShockGun::allowed_here(*this) && player.hands.start_of(muzzle) ? player.hands.start_of(origin)
                                                                          : std::nullopt;
}

bool PlayerBeams::_has_shock_gun() const
{
    const PlayerItems& items = player.items();
    return !items.is_active() || items.has_usable(ItemKind::SHOCK_BLACK) || items.has_usable(ItemKind::SHOCK_TAN);
}

void PlayerBeams::_has_fired()
{
    player.health.end_protection();
    player.state.shot_serial += 1;
    player.powers.uncover();
}

void PlayerBeams::request_shock_beam(Vector3 origin, Direction direction, Vector3 muzzle)
{
    const std::optional<Vector3> start = _may_fire(origin, muzzle);
    if (!start || !_has_shock_gun() || !_beams.take(tree().seconds())
        || (player.guard && !player.guard->has_free_hands()))
        return;
    _has_fired();
    world_of(*this).part<ShockServer>()->server_beam(player, *start, direction, muzzle);
}

void PlayerBeams::request_shock_ball(Vector3 start, Direction direction, int ball)
{
    const std::optional<Vector3> begin = _may_fire(start, start);
    if (!begin || !_has_shock_gun() || !_balls.take(tree().seconds()))
        return;
    _has_fired();
    world_of(*this).part<ShockServer>()->server_ball(player, *begin, direction, ball);
}

void PlayerBeams::request_slower_beam(Vector3 origin, Direction direction, Vector3 muzzle)
{
    const ItemKind kind = player.hands.active_item();
    const std::optional<Vector3> start = _may_fire(origin, muzzle);
    if (!start || (kind != ItemKind::SLOWER && kind != ItemKind::PUSHER)
        || player.state.level < player.hands.active_type().min_level)
        return;
    const double now = tree().seconds(), since = now - std::exchange(_last_slower, now);
    const BeamGun gun = BeamGun::held_by(player);
    // Since he was last heard of the beam went on, or the charge came back: what hurts is paid for.
    const double tick = since <= LONGEST_TICK && !_charge.is_locked ? since : 0;
    _charge.refill(since - tick, gun);
    if (!_charge.drain(tick, gun))
        return;
    _has_fired();
    world_of(*this).part<BeamServer>()->server_beam(
        player, kind == ItemKind::PUSHER, gun, {*start, direction, muzzle}, tick);
}
