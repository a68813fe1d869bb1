#include "game/play/combat/sling_server.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/sound/sound.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/flying.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/shot_target.h"
#include "game/play/player/player_character.h"
#include "net/remote_calls.h"

SlingServer::SlingServer() : Node("Slings")
{
    static const RemoteCalls CALLS = {{"fx_sling", &SlingServer::fx_sling, SERVER}};
    answers(CALLS);
}

void SlingServer::server_sling(PlayerCharacter& shooter, const SlingFlight& flight, Vector3 direction)
{
    _stones.push_back({flight, flight.origin, shooter, shooter.team, seen_ago(shooter)});
    to_all(&SlingServer::fx_sling, shooter.peer_id, flight.origin, direction, flight.seed);
    if (developer_mode(*this))
        print("Schleuder: Schuss von %s, Zufallszahl %d", shooter.player_name, flight.seed);
}

void SlingServer::step(double seconds)
{
    let_fly(_stones, [&](Stone& stone) { return _fly(stone, seconds); });
}

bool SlingServer::_fly(Stone& stone, double seconds)
{
    PlayerCharacter* shooter = stone.shooter.get();
    if (!shooter || stone.flight.is_over(stone.time += seconds))
        return false;
    const Vector3 next = stone.flight.position_at(stone.time), way = next - stone.last;
    if (way.length() < 0.0001f)
        return true;
    const RayHit hit = ray_as_seen(*this, stone.last, next, *shooter, stone.seen_ago);
    // On the time-travel map one shoots at targets, not at each other.
    if (!map_profile(*this).is_zeitreise())
        if (const PlayerOnRay victim
            = player_on_ray(*this, stone.last, way, way.length() * hit.share, shooter, stone.seen_ago)) {
            damage_player(
                *victim.player, {.amount = PLAYER_HIT_DAMAGE, .attacker = shooter, .attacker_team = stone.team});
            return false;
        }
    if (hit) {
        ShotServer::hit(*hit.body, {*shooter, hit.point, stone.flight.origin});
        return false;
    }
    stone.last = next;
    return true;
}

void SlingServer::fx_sling(int shooter, Vector3 origin, Vector3 direction, Whole<0, SlingFlight::SEEDS - 1> seed)
{
    GameWorld& world = world_of(*this);
    const PlayerCharacter* player = world.find_player(shooter);
    if (!player || player->is_local()) // who shot has seen it already
        return;
    SlingFlight::show(world, {origin, direction, seed}, bb_color(player->team));
    play_at(*this, "sling_shot", origin, 80);
}
