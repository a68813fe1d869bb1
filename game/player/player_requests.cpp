#include "game/player/player_requests.h"

#include "game/combat/shot_server.h"
#include "game/combat/thrown_gear.h"
#include "game/core/game_world.h"
#include "game/player/player_character.h"
#include "game/player/player_events.h"
#include "game/player/player_guard.h"
#include "game/player/player_health.h"
#include "game/player/player_items.h"
#include "game/player/player_supplies.h"
#include "game/weapons/weapon.h"
#include "net/network.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

enum Need { ALIVE = 1, TRUSTED = 2 };
constexpr float MAX_THROW_ORIGIN_DISTANCE = 4;
// A line that stalls delivers several shots at once. They are fired one after the other instead of being lost.
constexpr std::size_t MOST_WAITING_SHOTS = 4;
constexpr double LONGEST_WAIT = 0.5;
// What a shooter sees of the others is a little older than what reached its machine.
constexpr double SHOWN_DELAY = 0.08, MOST_SEEN_AGO = 0.4;

PlayerRequests::PlayerRequests(PlayerCharacter& player) : PlayerPart(player, "Requests")
{
    static const RemoteCalls CALLS = {
        {"request_fire", &PlayerRequests::request_fire, OWNER, {.needs = ALIVE | TRUSTED}},
        {"request_grenade", &PlayerRequests::request_grenade, OWNER, {.needs = ALIVE | TRUSTED}},
        {"request_reload", &PlayerRequests::request_reload, OWNER},
        {"request_respawn", &PlayerRequests::request_respawn, OWNER},
    };
    answers(CALLS, [this](int needs) { return _may_run(needs); });
}

bool PlayerRequests::_may_run(int needs)
{
    return (!(needs & ALIVE) || player.is_alive()) && (!(needs & TRUSTED) || player.server_trusts_position());
}

void PlayerRequests::request_fire(Vector3 origin, Vector3 direction, int, bool pistol)
{
    const WaitingShot shot{origin, direction, pistol, LONGEST_WAIT};
    if (player.items().is_active() && !player.items().has_usable(pistol ? ItemKind::PISTOL : ItemKind::RIFLE))
        return;
    if (!_waiting.empty() || !_fire(shot))
        if (_waiting.size() < MOST_WAITING_SHOTS)
            _waiting.push_back(shot);
}

void PlayerRequests::update(double seconds)
{
    while (!_waiting.empty() && player.is_alive() && _fire(_waiting.front()))
        _waiting.erase(_waiting.begin());
    std::erase_if(_waiting, [&](WaitingShot& shot) { return (shot.left -= seconds) <= 0; });
}

bool PlayerRequests::_fire(const WaitingShot& shot)
{
    if (player.guard && !player.guard->allow_shot(shot.pistol))
        return false;
    player.health.end_protection();
    player.state.shot_serial += 1;
    tell({.name = "shot", .player = player});
    const double seen_ago
        = player.guard ? std::min(network().round_trip(player.peer_id) + SHOWN_DELAY, MOST_SEEN_AGO) : 0;
    world_of(player).part<ShotServer>()->server_fire(
        player, shot.origin, shot.direction, shot.pistol ? PISTOL : RIFLE, seen_ago);
    return true;
}

void PlayerRequests::request_reload(bool pistol)
{
    if (player.guard)
        player.guard->start_reload(pistol);
}

bool PlayerRequests::_throw_allowed(Vector3 origin) const
{
    return origin.distance(player.position) <= MAX_THROW_ORIGIN_DISTANCE;
}

void PlayerRequests::request_grenade(Vector3 origin, Vector3 direction)
{
    if (player.state.grenades <= 0 || !_throw_allowed(origin) || direction.length() < 0.01f)
        return;
    player.health.end_protection();
    player.supplies.consume(ItemKind::GRENADE);
    player.state.throw_serial += 1;
    tell({.name = "grenade", .player = player, .place = origin});
    ThrownGear::server_spawn_grenade(world_of(player), origin, normalized(direction) * Weapon::GRENADE_THROW_SPEED,
        Weapon::GRENADE_RADIUS, player.peer_id);
}

void PlayerRequests::request_respawn()
{
    if (player.health.can_request_respawn())
        player.health.server_respawn();
}
