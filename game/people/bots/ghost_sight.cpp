#include "game/people/bots/ghost_sight.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_lamps.h"
#include "game/play/player/stance.h"
#include "game/play/realm/realm_session.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

// Metres and seconds
constexpr double SIGHT_RANGE = 90, ENEMY_SIGHT_RANGE = 60;
constexpr double NOTICE_RANGE = 12, NIGHT_NOTICE_RANGE = 7; // also behind its back
constexpr double SIGHT_HALF_ANGLE = radians(75);
constexpr double MUZZLE_LIGHT_TIME = 1.2, MEMORY_TIME = 8;
constexpr double ACQUIRE_DAY = 0.2, ACQUIRE_NIGHT = 1.3;

const PlayerCharacter* as_player(const CapsuleBody& body) { return dynamic_cast<const PlayerCharacter*>(&body); }

bool is_fair(const StreetEnemy& enemy) { return enemy.is_alive() && !enemy.kind.is_left_alone; }

} // namespace

GhostSight::GhostSight(GhostSelf& self) : _self(self), _night_delay(ACQUIRE_NIGHT + self.draw(0, 0.5)) {}

Vector3 GhostSight::chest(const CapsuleBody& body)
{
    if (const PlayerCharacter* player = as_player(body))
        return player->position + UP * (player->stance.is_crouching() ? 0.95f : 1.25f);
    return body.position + UP * (0.85f * static_cast<const StreetEnemy&>(body).kind.size);
}

bool GhostSight::is_alive(const CapsuleBody& body)
{
    const PlayerCharacter* player = as_player(body);
    return player ? player->is_alive() : static_cast<const StreetEnemy&>(body).is_alive();
}

bool GhostSight::is_hostile(const CapsuleBody& body) const
{
    const PlayerCharacter* player = as_player(body);
    return player ? player->team != _self.player.team && player->is_alive() && !EnemyMind::is_ignored(*player)
                  : is_fair(static_cast<const StreetEnemy&>(body));
}

bool GhostSight::accepts(const CapsuleBody& body, bool include_protected) const
{
    if (!is_hostile(body))
        return false;
    const PlayerCharacter* player = as_player(body);
    if (!player)
        return true;
    if (!include_protected && player->state.pve_zone && !player->state.pvp_mode)
        return false;
    if (player->ghost)
        return true;
    if (mode == MODE_ALL)
        return true;
    const RealmSession* realm = world_of(*player).part<RealmSession>();
    return realm && !owner_account.empty() && realm->account_name_of(player->peer_id) == owner_account;
}

std::vector<CapsuleBody*> GhostSight::hostiles() const
{
    std::vector<CapsuleBody*> found;
    for (PlayerCharacter& player : _self.player.all(ALL_PLAYERS))
        if (is_hostile(player))
            found.push_back(&player);
    for (StreetEnemy& enemy : _self.player.all(STREET_ENEMIES))
        if (is_hostile(enemy))
            found.push_back(&enemy);
    return found;
}

std::vector<CapsuleBody*> GhostSight::candidates(bool include_protected) const
{
    std::vector<CapsuleBody*> found = hostiles();
    std::erase_if(found, [&](const CapsuleBody* body) { return !accepts(*body, include_protected); });
    return found;
}

bool GhostSight::is_lit(const CapsuleBody& body) const
{
    if (const PlayerCharacter* player = as_player(body))
        if (player->lamps.is_shining() || body.tree().seconds() - player->last_shot < MUZZLE_LIGHT_TIME)
            return true;
    return _self.ghosts.lamp_near(body.position);
}

bool GhostSight::is_blocked(Vector3 from, Vector3 to) const
{
    return physics(_self.player).ray(from, to, WORLD, _self.player.ignored())
        || SmokeGrenade::blocks_sight(_self.player, from, to);
}

// Who is in a fight looks everywhere.
bool GhostSight::_in_view(Vector3 point, double distance, double notice_range) const
{
    const PlayerCharacter& player = _self.player;
    return distance <= notice_range || sees_target()
        || dot(player.view(), normalized(point - player.eye())) >= __builtin_cos(SIGHT_HALF_ANGLE);
}

bool GhostSight::_sees(const CapsuleBody& body, bool is_lit) const
{
    const Vector3 eye = _self.player.eye(), chest = GhostSight::chest(body);
    const double distance = eye.distance(chest), range = as_player(body) ? SIGHT_RANGE : ENEMY_SIGHT_RANGE;
    const double notice_range = mix(NOTICE_RANGE, NIGHT_NOTICE_RANGE, is_lit ? 0 : _darkness);
    return distance <= range * sight_factor(is_lit, _darkness) && _in_view(chest, distance, notice_range)
        && !is_blocked(eye, chest);
}

double GhostSight::_delay(double distance, bool is_lit) const
{
    return (ACQUIRE_DAY + (is_lit ? 0 : _night_delay * _darkness)) * (distance <= 6 ? 0.3 : 1);
}

void GhostSight::forget()
{
    _target = {};
    _sees_target = false;
}

void GhostSight::think()
{
    if (const PlayerCharacter* player = _target ? as_player(*_target) : nullptr;
        player && EnemyMind::is_ignored(*player))
        forget();
    _darkness = _self.ghosts.darkness();

    std::vector<Seen> seen;
    CapsuleBody* best = nullptr;
    bool is_best_lit = false;
    double best_score = 1e9;
    for (CapsuleBody* body : candidates()) {
        const bool is_lit = GhostSight::is_lit(*body);
        if (!_sees(*body, is_lit))
            continue;
        auto known = std::find_if(_seen.begin(), _seen.end(), [&](const Seen& row) { return row.body == body; });
        seen.push_back({body, known == _seen.end() ? _self.now : known->since});
        const bool is_target = _target == body;
        const double distance = _self.player.eye().distance(chest(*body));
        if (!(is_target && _sees_target) && _self.now - seen.back().since < _delay(distance, is_lit))
            continue;
        const double score = distance * (is_target ? 0.7 : 1);
        if (score < best_score) {
            best = body;
            best_score = score;
            is_best_lit = is_lit;
        }
    }
    _seen = std::move(seen);
    _sees_target = best;
    if (!best) {
        if (!_target || !is_alive(*_target) || _self.now - _last_time > MEMORY_TIME)
            forget();
        return;
    }
    _target = best;
    _is_target_lit = is_best_lit;
    _last_place = best->position;
    _last_time = _self.now;
    if (as_player(*best))
        _self.ghosts.add_intel(_self.player.team, *best);
}
