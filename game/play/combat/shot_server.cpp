#include "game/play/combat/shot_server.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/flying.h"
#include "game/play/combat/foe.h"
#include "game/play/combat/shot_target.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

const int ShotServer::MASK = WORLD | ENEMIES | CATS | DRONES | MINES;
constexpr double SOUND_HEAR_DISTANCE = 80;
// What a shooter sees of the others is a little older than what reached its machine.
constexpr double SHOWN_DELAY = 0.08, MOST_SEEN_AGO = 0.4;

ShotServer::ShotServer() : Node("Shots")
{
    static const RemoteCalls CALLS = {{"fx_shot", &ShotServer::fx_shot, SERVER, {.delivery = UNRELIABLE}}};
    answers(CALLS);
}

void ShotServer::server_fire(
    PlayerCharacter& shooter, Vector3 origin, Vector3 direction, const BbGun& gun, double seen_ago)
{
    const float reach = static_cast<float>(gun.reach);
    const bool is_pistol = !gun.is_automatic;
    _pellets.push_back({origin, origin, direction, reach, shooter, shooter.team, is_pistol, seen_ago});

    // What the others see ends where the shot would hit now. The pellet may meet something else on its way.
    const RayHit wall = ray_as_seen(*this, origin, origin + direction * reach, shooter, seen_ago);
    const float distance = wall.share * reach;
    const PlayerOnRay player = player_on_ray(*this, origin, direction, distance, &shooter, seen_ago);
    const Vector3 end = player ? player.point : origin + direction * distance;
    to_all(&ShotServer::fx_shot, shooter.peer_id, shooter.hands.muzzle_position(), end, player || wall, is_pistol);
}

void ShotServer::step(double seconds)
{
    let_fly(_pellets, [&](Pellet& pellet) { return _fly(pellet, seconds); });
}

bool ShotServer::_fly(Pellet& pellet, double seconds)
{
    PlayerCharacter* shooter = pellet.shooter.get();
    if (!shooter)
        return false;
    const float way = std::min(BB_SPEED * static_cast<float>(seconds), pellet.left);
    const Vector3 end = pellet.position + pellet.direction * way;
    const RayHit hit = ray_as_seen(*this, pellet.position, end, *shooter, pellet.seen_ago);
    const PlayerOnRay victim
        = player_on_ray(*this, pellet.position, pellet.direction, way * hit.share, shooter, pellet.seen_ago);
    if (victim) {
        damage_player(*victim.player, {.amount = PLAYER_HIT_DAMAGE, .attacker = shooter, .attacker_team = pellet.team});
        return false;
    }
    if (hit) {
        ShotServer::hit(*hit.body, {*shooter, hit.point, pellet.start, pellet.is_pistol});
        return false;
    }
    pellet.position = end;
    pellet.left -= way;
    return pellet.left > 0;
}

ShotTarget* ShotServer::target_of(PhysicsBody& body)
{
    auto* target = dynamic_cast<ShotTarget*>(&body);
    for (Node* above = body.parent(); !target && above; above = above->parent())
        target = dynamic_cast<ShotTarget*>(above);
    return target;
}

void ShotServer::hit(PhysicsBody& body, const Shot& shot)
{
    if (ShotTarget* target = target_of(body))
        target->take_shot(shot);
}

void ShotServer::fx_shot(int shooter, Place from, Place to, bool did_hit, bool is_pistol)
{
    PlayerCharacter* player = world_of(*this).find_player(shooter);
    if (!player || player->is_local()) // who fired has seen it already
        return;
    player->hands.show_shot(player->look ? player->look->muzzle() : from, to, did_hit, is_pistol);
    play_at(*this, SFX::of(*this).pick_variant(is_pistol ? "pistol_shot" : "shoot"), from, SOUND_HEAR_DISTANCE);
}

double seen_ago(const PlayerCharacter& shooter)
{
    return shooter.guard ? std::min(shooter.network().round_trip(shooter.peer_id) + SHOWN_DELAY, MOST_SEEN_AGO) : 0;
}

RayHit ray_as_seen(const Node& world, Vector3 from, Vector3 to, const PlayerCharacter& shooter, double seen_ago)
{
    constexpr float FARTHEST = 12; // what a drone flies meanwhile, and its own size
    struct Moved {
        CapsuleBody& one;
        PhysicsBody& body;
        Vector3 place;
        float height;
    };
    std::vector<Moved> moved;
    const Vector3 way = to - from;
    const auto put_back = [&](CapsuleBody& one, PhysicsBody& body, Vector3 place, float height) {
        const float share = clamp(dot(one.position - from, way) / std::max(way.length_squared(), 0.0001f), 0.f, 1.f);
        if (one.position.distance(from + way * share) > FARTHEST)
            return;
        moved.push_back({one, body, one.position, one.height});
        one.position = place;
        one.height = height;
        body.place();
    };
    if (seen_ago > 0) {
        for (Foe& foe : world.all(FOES))
            if (foe.is_alive())
                put_back(foe, foe, foe.past.ago(seen_ago + Foe::TOLD_LATER), foe.past_heights.ago(seen_ago).y);
        for (PlayerCharacter& player : world.all(ALL_PLAYERS))
            if (player.is_drone_active())
                put_back(*player.drone, player.drone->hull(), player.drone->past.ago(seen_ago), player.drone->height);
    }
    const RayHit hit = physics(world).ray(from, to, ShotServer::MASK, shooter.ignored());
    for (const Moved& back : moved) {
        back.one.position = back.place;
        back.one.height = back.height;
        back.body.place();
    }
    return hit;
}

PlayerOnRay player_on_ray(const Node& world, Vector3 origin, Vector3 direction, float reach,
    const PlayerCharacter* shooter, double seen_ago, float radius)
{
    PlayerOnRay nearest;
    direction = normalized(direction);
    for (PlayerCharacter& player : world.all(ALL_PLAYERS)) {
        if (&player == shooter || !player.is_alive())
            continue;
        const float distance = player.ray_hit_distance(origin, direction, reach, radius, seen_ago);
        if (distance >= 0 && (!nearest || distance < nearest.distance))
            nearest = {&player, distance, origin + direction * distance};
    }
    return nearest;
}
